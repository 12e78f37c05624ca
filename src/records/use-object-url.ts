import { onScopeDispose, ref } from 'vue';

/** One downloaded file at a time that the page itself shows; its address ends with the next one. */
export function useObjectUrl() {
  const url = ref('');
  onScopeDispose(clear);

  return { clear, show, url };

  function show(content: BlobPart, type: string) {
    clear();
    url.value = URL.createObjectURL(new Blob([content], { type }));
  }

  function clear() {
    if (url.value) URL.revokeObjectURL(url.value);
    url.value = '';
  }
}
