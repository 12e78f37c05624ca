/** Hands a file to the browser as a download. */
export function saveDownloadedFile(file: Blob, filename: string, keptFor = 1000): void {
  const url = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = url;
  link.download = filename;
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
  // The download reads it only after the click.
  setTimeout(() => URL.revokeObjectURL(url), keptFor);
}
