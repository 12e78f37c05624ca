import 'dayjs/locale/zh-cn';

export { DatePicker } from 'ant-design-vue';
export { default as pickerLocale } from 'ant-design-vue/es/date-picker/locale/zh_CN';
