/*
 * Builds the sample materials with their files: drawn product screens, a workshop scene and a
 * short clip. Records and files come from the same rows and share ids by position, so each record
 * finds its bytes. The pictures are drawn once, when the module loads.
 */
import type { SourceMaterial } from '../../../../src/api/agent/new-media/content';
import { staff } from '../../../core/people';
import { pngOf } from '../../../core/png-file';
import { seedId } from '../../../core/seed';
import type { MediaDesk } from '../media-book';
import { scenePicture } from '../picture-file';
import { sampleVideo, secondsOf } from '../video-file';

export const seedMaterialId = (at: number) => seedId('media-material', at);

type Row = Pick<SourceMaterial, 'originalFilename' | 'title'> &
  Partial<SourceMaterial> & { file: Uint8Array<ArrayBuffer> };

/**
 * Has to stand above the rows: they call screenPicture while the module loads, and it reads this
 * size. It is also the default size of a material.
 */
const screen = { heightPx: 360, widthPx: 640 };

/**
 * Works pick their sources from positions 0 to 4, so the clip stays behind the pictures.
 */
const rows: readonly Row[] = [
  { file: screenPicture(0), originalFilename: 'cv500-inspection.png', title: '检测工位主界面' },
  { file: screenPicture(1), originalFilename: 'defect-gallery.png', title: '不良图片库' },
  {
    description: '晨会前的车间，没有人物出镜',
    file: scenePicture(2),
    heightPx: 480,
    originalFilename: 'workshop-morning.png',
    title: '早班车间全景',
    usageRole: 'SCENE_REFERENCE',
    widthPx: 270,
  },
  { file: screenPicture(3), originalFilename: 'changeover-panel.png', title: '换型参数面板' },
  { file: screenPicture(4), originalFilename: 'downtime-report.png', title: '停机原因排行' },
  {
    description: '传送带经过检测工位，可作过场',
    file: sampleVideo('16:9'),
    heightPx: 216,
    originalFilename: 'inspection-belt.mp4',
    title: '检测工位实拍',
    usageRole: 'B_ROLL_FOOTAGE',
    widthPx: 384,
  },
];

export const seedMaterials = (): Pick<MediaDesk, 'materialFiles' | 'materials'> => ({
  materialFiles: new Map(rows.map(({ file }, at) => [seedMaterialId(at), file])),
  materials: rows.map(({ file, ...own }, at) => {
    // The file extension decides type, MIME type and whether a duration is read.
    const filmed = own.originalFilename.endsWith('.mp4');
    return {
      createdBy: staff.sales.name,
      description: null,
      durationSeconds: filmed ? secondsOf(file) : 0,
      fileSizeBytes: file.length,
      id: seedMaterialId(at),
      materialType: filmed ? 'VIDEO' : 'IMAGE',
      mimeType: filmed ? 'video/mp4' : 'image/png',
      productLineName: '在线视觉检测',
      usageRole: 'PRODUCT_SHOWCASE',
      ...screen,
      ...own,
    };
  }),
});

/** A screen of the product: menu, figures and a chart, different for each number */
function screenPicture(variant: number): Uint8Array<ArrayBuffer> {
  const { heightPx: height, widthPx: width } = screen;
  // One byte per pixel, an index into the colours below; untouched pixels stay 0, which is white.
  const pixels = new Uint8Array(width * height);
  // Right and bottom are exclusive. Keep right within the width, or the fill runs on into the next
  // row of pixels.
  const paint = (x: number, y: number, right: number, bottom: number, colour: number) => {
    for (let row = y; row < bottom; row += 1) {
      pixels.fill(colour, row * width + x, row * width + right);
    }
  };
  paint(0, 0, 112, height, 1);
  for (let entry = 0; entry < 7; entry += 1) {
    // The highlighted entry is one below the variant's number: variant 0 marks the second.
    paint(16, 24 + entry * 30, 88, 34 + entry * 30, entry === variant + 1 ? 3 : 2);
  }
  for (let figure = 0; figure < 3; figure += 1) {
    paint(136 + figure * 164, 24, 284 + figure * 164, 92, 2);
    paint(148 + figure * 164, 56, 210 + figure * 164, 74, 4);
  }
  for (let bar = 0; bar < 12; bar += 1) {
    // Heights range from 40 to 189, so bars stay below the figures. In variant 0, bar 3 gives 159
    // % 150 = 9 and is 49 high.
    const long = 40 + ((bar * 53 + variant * 31) % 150);
    paint(136 + bar * 41, 330 - long, 162 + bar * 41, 330, bar % 5 === variant ? 5 : 3);
  }
  return pngOf({
    colours: [
      [255, 255, 255],
      [243, 246, 249],
      [222, 229, 236],
      [3, 105, 161],
      [51, 65, 85],
      [217, 119, 6],
    ].flat(),
    height,
    pixels,
    width,
  });
}
