export interface HeaderBack {
  label: string;
  mode: 'back';
}
