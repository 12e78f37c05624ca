/*
 * Turns two tables of positional rows into the platform records of a media desk, and picks the
 * product lines for one of two kinds of tenant. Both tables go through the same mapper, which is
 * given the category first and the row second, so a row's category follows from the table it
 * stands in. The platform list is built once, when the module loads, with content platforms ahead
 * of advertising ones; the product lines are built anew at each call.
 */
import type { ProductLine } from '../../../../src/api/agent/new-media/workspace';
import type { StoredPlatform } from '../media-book';

/**
 * The mapper reads these by position. Five of the six are plain strings, so two that are swapped
 * still compile and end up in the wrong field.
 */
type Row = readonly [
  code: string,
  name: string,
  portal: string,
  authorises: boolean,
  bindingRule: string,
  guide: string,
];

const content: readonly Row[] = [
  [
    'XIAOHONGSHU',
    '小红书',
    'https://creator.xiaohongshu.com',
    false,
    '一个手机号绑定一个账号，个人实名即可',
    '手机号注册后在创作中心完成实名。留链接容易限流，把预约入口放在主页置顶。',
  ],
  [
    'DOUYIN',
    '抖音',
    'https://creator.douyin.com',
    true,
    '一个身份证可实名一个账号，换绑需人脸核验',
    '先用个人号发布，满 5 条作品再申请企业认证；开放平台授权需要本人扫码。',
  ],
  [
    'WECHAT_CHANNELS',
    '微信视频号',
    'https://channels.weixin.qq.com',
    false,
    '跟随个人微信实名，一个微信号开通一个视频号',
    '用运营同事的工作微信开通，并把企业同事加为管理员，避免离职后失去账号。',
  ],
  [
    'WECHAT_MP',
    '微信公众号',
    'https://mp.weixin.qq.com',
    true,
    '一个邮箱只能注册一个公众号，企业主体最多两个',
    '订阅号免费；注册邮箱没有绑定过其他公众号才能通过。',
  ],
  [
    'BILIBILI',
    'B站',
    'https://member.bilibili.com',
    true,
    '一个手机号绑定一个账号，答题后可投稿',
    '横屏演示更合适；简介里可放官网地址。',
  ],
  [
    'ZHIHU',
    '知乎',
    'https://www.zhihu.com/creator',
    false,
    '一个手机号绑定一个账号，机构号需营业执照',
    '先以个人身份回答行业问题，机构号审核约三个工作日。',
  ],
  [
    'TOUTIAO',
    '今日头条',
    'https://mp.toutiao.com',
    false,
    '与抖音账号可互通，实名信息须一致',
    '图文首发，注意标题不要夸大效果。',
  ],
  [
    'KUAISHOU',
    '快手',
    'https://cp.kuaishou.com',
    true,
    '一个手机号绑定一个账号，个人实名即可',
    '工厂实拍更受欢迎；主页电话须与企业认证一致。',
  ],
];
const advertising: readonly Row[] = [
  [
    'OCEAN_ENGINE',
    '巨量引擎',
    'https://ad.oceanengine.com',
    true,
    '企业营业执照开户，对公验证',
    '开户免费，首次充值后方可投放。',
  ],
  [
    'TENCENT_ADS',
    '腾讯广告',
    'https://e.qq.com',
    true,
    '企业营业执照开户，对公验证',
    '可投放到视频号与公众号，需先完成主体资质审核。',
  ],
];

/**
 * Takes the category alone so that its result can be handed straight to map. A row under 'AD' gets
 * null as its free creator portal but keeps the same address as its official portal; a row under
 * 'CONTENT' has that address in both.
 */
const platformOf =
  (category: string) =>
  ([code, name, portal, authorises, primaryBindingRule, guide]: Row): StoredPlatform => ({
    authorises,
    category,
    code,
    freeCreatorPortalUrl: category === 'AD' ? null : portal,
    freeOpeningGuide: guide,
    name,
    officialPortalUrl: portal,
    primaryBindingRule,
  });

export const mediaPlatforms: readonly StoredPlatform[] = [
  ...content.map(platformOf('CONTENT')),
  ...advertising.map(platformOf('AD')),
];

/**
 * True gives three lines, false a single one with another code, so no code is shared between the
 * two kinds of tenant.
 */
export const productLinesOf = (machines: boolean): readonly ProductLine[] =>
  machines
    ? [
        {
          code: 'VISION_INSPECTION',
          defaultAudience: '50~300人零部件工厂的质量负责人',
          name: '在线视觉检测',
        },
        {
          code: 'FLEX_ASSEMBLY',
          defaultAudience: '多品种小批量工厂的生产经理',
          name: '柔性装配线',
        },
        { code: 'LINE_DATA', defaultAudience: '工厂厂长与信息化负责人', name: '产线数据软件' },
      ]
    : [{ code: 'CARE_DEVICES', defaultAudience: '社区医院设备科', name: '康复护理设备' }];
