let owner = '';
const collapsedGroups = new Map<string, boolean>();

function groupsOf(identity: string): Map<string, boolean> {
  if (identity !== owner) collapsedGroups.clear();
  owner = identity;
  return collapsedGroups;
}

/** Which groups of record pages the user keeps collapsed, until the page is reloaded. */
export const detailGroupMemory = {
  read: (identity: string, key: string): boolean | undefined => groupsOf(identity).get(key),
  write(identity: string, key: string, collapsed: boolean): void {
    groupsOf(identity).set(key, collapsed);
  },
};
