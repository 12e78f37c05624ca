/*
 * Holds the wording, icon and tone of the sheets about camera and storage access, with the kinds
 * from the permission guide as keys. The record is partial over plain strings, so a lookup with an
 * unknown kind gives undefined, which the reader has to handle.
 */
import { CAMERA_PERMISSION, STORAGE_PERMISSION } from '../bridge/permission-guide';
import type { ShellIconName } from './shell-icons';
import type { ShellTone } from './shell-tone';

interface PermissionSheetText {
  /**
   * Filled for the two rationale sheets; the sheets after a refusal leave it out.
   */
  caption?: string;
  icon: ShellIconName;
  /** Label of the main button. */
  primary: string;
  /**
   * After a refused camera this offers another way, an existing picture, while the other sheets
   * simply decline.
   */
  secondary: string;
  text: string;
  title: string;
  tone: ShellTone;
}

/** By kind of sheet: explained before the system asks, and after a refusal. */
export const PERMISSION_SHEET_TEXTS: Readonly<Partial<Record<string, PermissionSheetText>>> = {
  [CAMERA_PERMISSION.denied]: {
    icon: 'camera',
    primary: '去设置开启',
    secondary: '选择已有图片',
    text: '没有相机权限，暂时不能拍摄。您可以在系统设置中开启，或者选择手机里已有的图片。',
    title: '相机权限未开启',
    tone: 'warning',
  },
  [CAMERA_PERMISSION.rationale]: {
    caption: '照片只在您确认后上传，可随时在系统设置中关闭。',
    icon: 'camera',
    primary: '继续',
    secondary: '暂不使用',
    text: '用于拍摄照片并作为附件保存到当前记录。',
    title: '需要使用相机',
    tone: 'info',
  },
  [STORAGE_PERMISSION.denied]: {
    icon: 'download',
    primary: '去设置开启',
    secondary: '暂不保存',
    text: '没有存储权限，文件不能保存到手机。您可以在系统设置中开启后再次保存。',
    title: '存储权限未开启',
    tone: 'warning',
  },
  [STORAGE_PERMISSION.rationale]: {
    caption: '不会读取手机里的其他文件，可随时在系统设置中关闭。',
    icon: 'download',
    primary: '继续',
    secondary: '暂不保存',
    text: '用于把文件保存到手机的“下载”文件夹。',
    title: '需要使用存储空间',
    tone: 'info',
  },
};
