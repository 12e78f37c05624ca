/*
 * Lays a repeated, slanted text over all pages. A watcher on the switch, the text and the dark
 * mode removes the old layer and draws a new one, so at most one per caller is in the document.
 * The text is painted once on a canvas, which becomes the layer's repeating background.
 */
import './watermark.css';

import { onScopeDispose, watch } from 'vue';

import { preferences } from '../preferences';
import { useUserStore } from '../stores';
import { isDark } from '../theme/dark-mode';

const tile = { height: 160, width: 260 };

/** Keeps the faint text over all pages in step with the preferences. */
export function useWatermark(): void {
  const users = useUserStore();
  let layer: HTMLElement | undefined;

  watch(
    [() => preferences.app.watermark, watermarkText, isDark],
    ([on, text, dark]) => {
      layer?.remove();
      // White on dark pages, black on light ones; an empty text gives no layer.
      layer = on && text ? drawLayer(text, dark ? 255 : 0) : undefined;
    },
    { immediate: true },
  );
  onScopeDispose(() => layer?.remove());

  function watermarkText(): string {
    const { realName, username } = users.userInfo ?? {};
    // Own text wins; otherwise the names are joined, and a missing one leaves no stray dash.
    return preferences.app.watermarkContent || [username, realName].filter(Boolean).join(' - ');
  }
}

function drawLayer(text: string, shade: number): HTMLElement {
  const layer = document.createElement('div');
  layer.setAttribute('aria-hidden', 'true');
  layer.className = 'crm-watermark';
  layer.style.backgroundImage = `url(${drawTile(text, `rgba(${shade}, ${shade}, ${shade}, 0.12)`)})`;
  layer.style.backgroundSize = `${tile.width}px ${tile.height}px`;
  document.body.append(layer);
  return layer;
}

function drawTile(text: string, colour: string): string {
  // At a pixel ratio of 2 the canvas is 520 by 320 but shown at 260 by 160, which keeps the text
  // sharp.
  const scale = Math.max(1, window.devicePixelRatio);
  const canvas = document.createElement('canvas');
  canvas.width = tile.width * scale;
  canvas.height = tile.height * scale;
  const pen = canvas.getContext('2d');
  if (!pen) return '';
  pen.scale(scale, scale);
  // The origin moves to the middle first, so that the text turns 20 degrees about the tile's
  // centre.
  pen.translate(tile.width / 2, tile.height / 2);
  pen.rotate(-Math.PI / 9);
  pen.font = '14px sans-serif';
  pen.textAlign = 'center';
  pen.fillStyle = colour;
  // The last argument squeezes a longer text into the tile's width.
  pen.fillText(text, 0, 0, tile.width);
  return canvas.toDataURL();
}
