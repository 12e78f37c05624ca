/**
 * Decides whether a picked file can be attached, and words the refusal if not. One table of types
 * feeds both the accept list of file inputs and the check, while the hint and the refusal texts
 * spell the types and the limit out by hand and must be changed along with it. The check goes from
 * empty file to type to size, and the first failure gives the reason. The source narrows the
 * types, since only the file picker may bring anything but pictures.
 */
export type AttachmentSource = 'album' | 'camera' | 'file';

/** Whether a file may be attached: the label of its type, or the text that says why not. */
export type AttachmentCheck = { ok: false; reason: string } | { ok: true; typeLabel: string };

/**
 * Inclusive: a file of exactly 10 × 1024 × 1024 bytes passes, one byte more is refused.
 */
export const RECORD_FILE_MAX_BYTES = 10_485_760;

/**
 * Extensions and MIME types must be in lower case here, because the check lowers the file's own
 * before comparing.
 */
const ATTACHMENT_TYPES = Object.freeze([
  { extensions: ['pdf'], label: 'PDF', mimes: ['application/pdf'] },
  { extensions: ['txt'], label: 'TXT', mimes: ['text/plain'] },
  {
    extensions: ['csv'],
    label: 'CSV',
    mimes: ['text/csv', 'application/csv', 'application/vnd.ms-excel'],
  },
  { extensions: ['png'], label: 'PNG', mimes: ['image/png'] },
  { extensions: ['jpg', 'jpeg'], label: 'JPEG', mimes: ['image/jpeg'] },
  {
    extensions: ['docx'],
    label: 'DOCX',
    mimes: ['application/vnd.openxmlformats-officedocument.wordprocessingml.document'],
  },
  {
    extensions: ['xlsx'],
    label: 'XLSX',
    mimes: ['application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'],
  },
]);

/** Accept lists of file inputs. */
export const ATTACHMENT_ACCEPT = [
  ...ATTACHMENT_TYPES.flatMap(({ extensions }) => extensions.map((extension) => `.${extension}`)),
  ...ATTACHMENT_TYPES.flatMap(({ mimes }) => mimes),
].join(',');
export const CAMERA_ACCEPT = 'image/png,image/jpeg';
export const CAMERA_PHOTO_MIME = 'image/jpeg';

export const ATTACHMENT_RULE_HINT = 'PDF、TXT、CSV、PNG/JPEG、DOCX/XLSX，单个不超过 10 MB';

export function checkAttachmentFile(
  file: Pick<File, 'name' | 'size' | 'type'>,
  source: AttachmentSource,
): AttachmentCheck {
  const refuse = (reason: string): AttachmentCheck => ({ ok: false, reason });
  if (file.size === 0) return refuse('文件是空的，请选择有内容的文件。');
  const label = typeLabelOf(file);
  // A PDF from the album has a label but does not fit, and gets the same text as an unknown type.
  const fits = source === 'file' || label === 'JPEG' || label === 'PNG';
  if (!label || !fits) {
    return refuse('不支持这种文件类型，请选择 PDF、TXT、CSV、PNG/JPEG、DOCX/XLSX。');
  }
  if (file.size > RECORD_FILE_MAX_BYTES) {
    const size = formatFileSize(file.size);
    return refuse(
      source === 'camera'
        ? `照片 ${size}，超过 10 MB，无法上传。请调低相机分辨率后重拍，或从相册选择较小的照片。`
        : `${size}，超过 10 MB，请压缩后重新选择。`,
    );
  }
  return { ok: true, typeLabel: label };
}

/** The extension decides; the MIME type only counts for a name without one. */
function typeLabelOf({ name, type }: Pick<File, 'name' | 'type'>): string | undefined {
  // No dot gives -1 and a leading dot gives 0, so both "scan" and ".pdf" go by MIME type.
  const dot = name.lastIndexOf('.');
  const extension = name.slice(dot + 1).toLowerCase();
  const mime = type.toLowerCase();
  return ATTACHMENT_TYPES.find(({ extensions, mimes }) =>
    dot > 0 ? extensions.includes(extension) : mimes.includes(mime),
  )?.label;
}

export function formatFileSize(bytes: number): string {
  // NaN, infinite and negative sizes all read as 0.0 KB.
  const size = Number.isFinite(bytes) && bytes > 0 ? bytes : 0;
  const megabytes = size / (1024 * 1024);
  // Rounding can hide a small excess: 10485761 bytes reads "10.0 MB".
  return megabytes >= 0.1 ? `${megabytes.toFixed(1)} MB` : `${(size / 1024).toFixed(1)} KB`;
}

/** Named after the device's own time. */
export function cameraPhotoFileName(date = new Date()): string {
  const two = (part: number) => String(part).padStart(2, '0');
  const day = `${date.getFullYear()}${two(date.getMonth() + 1)}${two(date.getDate())}`;
  return `照片-${day}-${two(date.getHours())}${two(date.getMinutes())}.jpg`;
}

/** Whether file inputs of this browser can ask for the camera. */
export function canCaptureFromCamera(): boolean {
  // The first test keeps this from throwing where there is no DOM.
  return typeof document !== 'undefined' && 'capture' in document.createElement('input');
}
