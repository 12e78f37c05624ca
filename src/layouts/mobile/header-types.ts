export interface HeaderBack {
  label: string;
  mode: 'back';
}

export interface MobileChipItem {
  current: boolean;
  label: string;
  name: string;
}
