const VERSION = 'V1.3';
const digests = import.meta.env.LEGAL_DIGESTS;

/** What a release of the legal documents consists of; the build computes the digests. */
export const LEGAL_MANIFEST = {
  changeNotes: {
    notes: [
      '补充人工智能辅助功能的使用规则',
      '细化相机、存储等权限的用途说明',
      '说明启动时检查更新所使用的信息',
    ],
    versions: { collect: VERSION, privacy: VERSION, share: VERSION, terms: VERSION },
  },
  documents: {
    collect: { sha256: digests?.collect, version: VERSION },
    privacy: { sha256: digests?.privacy, version: VERSION },
    share: { sha256: digests?.share, version: VERSION },
    terms: { sha256: digests?.terms, version: VERSION },
  },
  schema: 1,
} as const;

/** Shown when changed documents ask for consent again. */
export const LEGAL_CHANGE_NOTES: readonly string[] = LEGAL_MANIFEST.changeNotes.notes;
