const MEGABYTE = 1024 * 1024;

/** As its name and type say it; the service looks at the bytes. */
export const isVideoFile = ({ name, type }: Pick<File, 'name' | 'type'>): boolean =>
  type.startsWith('video/') || /\.(?:mov|mp4|webm)$/i.test(name);

/** How large a material may be, in megabytes */
export const mostMegabytes = (file: Pick<File, 'name' | 'type'>): number =>
  isVideoFile(file) ? 30 : 10;

export const sizeFault = ({ size }: Pick<File, 'size'>, megabytes: number): string =>
  size > megabytes * MEGABYTE ? `超过 ${megabytes} MB，请压缩后重新上传。` : '';
