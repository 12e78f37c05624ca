/**
 * Holds the texts of the toasts that tell how a save, photo or settings visit ended.
 */
export const FILE_BRIDGE_TOASTS = {
  cameraUnavailable: '手机没有可用的相机',
  photoReadFailed: '未能读取照片，请重新拍摄',
  saveFailed: '未能保存文件，请稍后重试',
  saved: '已保存到手机的“下载”文件夹',
  settingsFailed: '未能打开系统设置，请在手机设置中开启权限',
  storageDenied: '没有存储权限，未能保存文件',
};
