/** Tells whether the page is dark, now and whenever it changes; answers the function that stops. */
export function observeDarkMode(root: HTMLElement, tell: (dark: boolean) => void): () => void {
  let known = root.classList.contains('dark');
  tell(known);
  const observer = new MutationObserver(() => {
    const dark = root.classList.contains('dark');
    if (dark === known) return;
    known = dark;
    tell(dark);
  });
  observer.observe(root, { attributeFilter: ['class'] });
  return () => observer.disconnect();
}
