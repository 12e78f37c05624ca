/*
 * Runs the attachment check over names, MIME types, sizes and sources, and compares the type label
 * or the whole refusal text. The size texts, the accept list and the camera file name have cases
 * of their own.
 */
import { expect, test } from 'vitest';

import type { AttachmentSource } from './attachment-rules';
import {
  ATTACHMENT_ACCEPT,
  cameraPhotoFileName,
  checkAttachmentFile,
  formatFileSize,
} from './attachment-rules';

/**
 * Written out rather than imported, so a changed limit in the rules makes the cases at and just
 * above it fail.
 */
const limit = 10_485_760;
const empty = '文件是空的，请选择有内容的文件。';
const type = '不支持这种文件类型，请选择 PDF、TXT、CSV、PNG/JPEG、DOCX/XLSX。';

// The empty archive.zip gets the empty-file text, which pins that size zero is looked at before
// the type.
test.each<[string, string, number, AttachmentSource, string]>([
  ['Report.PDF', '', 1, 'file', 'PDF'],
  ['scan', 'Image/PNG', limit, 'album', 'PNG'],
  ['.pdf', 'text/plain', 1, 'file', 'TXT'],
  ['报价.v2.xlsx', 'application/zip', 1, 'file', 'XLSX'],
  ['archive.zip', 'application/pdf', 1, 'file', type],
  ['archive.zip', '', 0, 'file', empty],
  ['合同.pdf', 'application/pdf', 1, 'album', type],
  ['合同.pdf', 'application/pdf', 1, 'camera', type],
  ['合同.pdf', '', limit + 1, 'file', '10.0 MB，超过 10 MB，请压缩后重新选择。'],
  ['a.jpeg', '', 12 * 1024 * 1024, 'album', '12.0 MB，超过 10 MB，请压缩后重新选择。'],
  [
    'a.jpg',
    '',
    12 * 1024 * 1024,
    'camera',
    '照片 12.0 MB，超过 10 MB，无法上传。请调低相机分辨率后重拍，或从相册选择较小的照片。',
  ],
])('%s (%s, %i bytes) from %s: %s', (name, mime, size, source, expected) => {
  const check = checkAttachmentFile({ name, size, type: mime }, source);
  expect(check.ok ? check.typeLabel : check.reason).toBe(expected);
});

// The unit changes at 104857.6 bytes; one byte less still rounds to 102.4, but in KB.
test.each([
  [0.1 * 1024 * 1024, '0.1 MB'],
  [0.1 * 1024 * 1024 - 1, '102.4 KB'],
  [-5, '0.0 KB'],
  [Number.NaN, '0.0 KB'],
])('%d bytes read %s', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text);
});

test('file inputs offer extensions before types; photos are named after the local time', () => {
  expect(ATTACHMENT_ACCEPT).toMatch(/^\.pdf,\.txt,.*\.docx,\.xlsx,application\/pdf,text\/plain,/);
  // Month 0 is January, and single digits are padded.
  expect(cameraPhotoFileName(new Date(2027, 0, 5, 8, 3))).toBe('照片-20270105-0803.jpg');
});
