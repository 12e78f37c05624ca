const VERSION = 'V1.3';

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
    collect: { sha256: import.meta.env.LEGAL_SHA256_COLLECT, version: VERSION },
    privacy: { sha256: import.meta.env.LEGAL_SHA256_PRIVACY, version: VERSION },
    share: { sha256: import.meta.env.LEGAL_SHA256_SHARE, version: VERSION },
    terms: { sha256: import.meta.env.LEGAL_SHA256_TERMS, version: VERSION },
  },
  schema: 1,
} as const;

/** Shown when changed documents ask for consent again. */
export const LEGAL_CHANGE_NOTES: readonly string[] = LEGAL_MANIFEST.changeNotes.notes;
