import { shallowRef } from 'vue';

const MOST = 8;

const recent = shallowRef<readonly string[]>([]);
let owner = '';

/** What one user looked for lately, for as long as the page is loaded. */
export function useRecentKeywords(identity: string) {
  if (identity !== owner) clear();
  owner = identity;
  return { clear, recent, remember };
}

function clear() {
  recent.value = [];
}

function remember(keyword: string) {
  recent.value = [keyword, ...recent.value.filter((other) => other !== keyword)].slice(0, MOST);
}
