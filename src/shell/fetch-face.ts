import type { LayoutMode } from './layout-decision';

/**
 * Fetches what every page of a face needs, while the application's own script is still on its way.
 * The build names the files in the page.
 */
export function fetchFace(face: LayoutMode): void {
  const files = document.querySelector<HTMLMetaElement>(`meta[name="${face}-files"]`)?.content;
  for (const file of files?.split(' ') ?? []) {
    const link = document.createElement('link');
    const isStyle = file.endsWith('.css');
    link.rel = isStyle ? 'preload' : 'modulepreload';
    if (isStyle) link.as = 'style';
    link.crossOrigin = '';
    link.href = `/${file}`;
    document.head.append(link);
  }
}
