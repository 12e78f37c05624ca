/*
 * Checks the legal texts from inline marks up to the bundled documents. One made-up text runs
 * through most block kinds at once, and the last test compares the real texts with the manifest.
 */
import { expect, it } from 'vitest';

import { sha256Bytes } from '@/shared/random';

import { parseInlineSegments, plainInlineText } from './inline-text';
import {
  buildLegalDocument,
  CONSENT_DOCUMENT_KEYS,
  LEGAL_TEXTS,
  loadLegalDocuments,
} from './legal-documents';
import { LEGAL_MANIFEST } from './legal-manifest';
import { parseLegalMarkdown } from './legal-markdown';

it('reads blocks, contents and labels', () => {
  const text = [
    '# 协议',
    '版本：V0',
    '',
    '- 版本：V2，与政策配套',
    '  - 生效日期：注册之日',
    '## 一、**范围**',
    '13.1 第一行',
    '第二行',
    '> 待确认',
    '>内容',
    '| 权限 | 用途 |',
    '| 这一行 | 不算 |',
    '| 相机 | 拍摄 | 多出 |',
    '### 1.1 细则',
    '1. 甲',
    '2. 乙',
    '- 版本：V9',
    '#### 四级',
    '#无空格',
  ].join('\r\n');
  // V0 stands in a paragraph and V9 in a later list, so neither replaces V2. The CRLF line ends
  // must leave no trace in the values.
  const document = buildLegalDocument('terms', text);
  expect(document).toMatchObject({
    consentVersion: 'V2',
    effective: '注册之日',
    title: '协议',
    toc: [
      { id: 'legal-h0', level: 2, text: '一、范围' },
      { id: 'legal-h1', level: 3, text: '1.1 细则' },
    ],
    version: 'V2，与政策配套',
  });
  // The title line makes no block, so the list starts with the paragraph below it.
  expect(document.blocks.map(({ kind }) => kind)).toEqual([
    ...['paragraph', 'unordered', 'heading', 'paragraph', 'draft', 'table', 'heading'],
    ...['ordered', 'unordered', 'paragraph', 'paragraph'],
  ]);
  const [, , , paragraph, draft, table] = document.blocks;
  // '13.1 ' starts no numbered list, since a space must follow the first dot. The next line
  // therefore joins the paragraph.
  expect(paragraph).toMatchObject({ inlines: [{ text: '13.1 第一行 第二行' }] });
  expect(draft).toMatchObject({ inlines: [{ text: '待确认 内容' }] });
  // The row under the head is missing although it holds text, and the surplus third cell is kept.
  expect(table).toMatchObject({
    headText: ['权限', '用途'],
    rows: [[[{ text: '相机' }], [{ text: '拍摄' }], [{ text: '多出' }]]],
  });
  // Four hashes make no heading, and such a line does not take in the one after it.
  expect(document.blocks.at(-2)).toMatchObject({ inlines: [{ text: '#### 四级' }] });
});

it('keeps unmatched marks and highlights what is still to be filled in', () => {
  expect(parseInlineSegments('**请注意**，以下**未闭合')).toEqual([
    { bold: true, text: '请注意' },
    { text: '，以下**未闭合' },
  ]);
  expect(parseInlineSegments('**联系【待补充】**')).toEqual([
    { bold: true, text: '联系' },
    { bold: true, placeholder: true, text: '【待补充】' },
  ]);
  // A bold run ends at the nearest closing marks: **a** becomes a, and the last pair stays.
  expect(plainInlineText(' **a**b** ')).toBe('ab**');
});

it('refuses a document that nobody could accept', () => {
  expect(() => buildLegalDocument('share', '- 版本：')).toThrow(
    '第三方信息共享清单缺少“版本：”行，无法征求同意',
  );
  // Parsing accepts an empty text; only building a document demands a version.
  expect(parseLegalMarkdown('')).toMatchObject({ blocks: [], toc: [] });
});

it('carries the documents that its manifest names', async () => {
  const documents = loadLegalDocuments();
  for (const key of CONSENT_DOCUMENT_KEYS) {
    const { sha256, version } = LEGAL_MANIFEST.documents[key];
    expect(documents[key].consentVersion).toBe(version);
    // The digest covers the raw text, so even a changed space has to show in the manifest.
    const digest = Buffer.from(await sha256Bytes(LEGAL_TEXTS[key])).toString('hex');
    expect(sha256).toBe(digest);
  }
});
