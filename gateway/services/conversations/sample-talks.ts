/*
 * Holds the sample conversations as plain data: a type that describes one of them and a constant
 * list that follows it. Each entry gives a name, its lines in the order they were written and the
 * age of the last one in minutes, so the talks are dated relative to whenever they are used. The
 * other fields are optional and left out where they do not apply. Nothing is computed here, and
 * the one import is a type, which leaves no dependency at run time.
 */
import type { channelSamples } from '../channels/channel-seed';

/**
 * Age does not set the position in the list: an entry of 505 minutes stands after one of 2320. The
 * greatest age, 600_000 minutes, is a little over 416 days. Customer numbers may repeat, and 0 is
 * a real number, not a missing one, so code that reads it has to test for undefined and not for
 * truth.
 */
export interface SampleTalk {
  /** WeCom unless given. */
  account?: keyof typeof channelSamples;
  /**
   * In the list, talks without an agent contain no reply, and those with one contain at least one
   * line beginning with `>`. Keep the two in step when adding a talk, or a reply would stand there
   * with nobody looking after the customer.
   */
  agent?: 'everything' | 'manager';
  /**
   * Absent means open; the type does not admit false. The open talks in the list are at most 505
   * minutes old and the closed ones at least 1520, which is more than a day of 1440.
   */
  closed?: true;
  /** To being answered, as far as it was written down */
  consent?: 'GRANTED' | 'WITHDRAWN';
  /** Number of the sample customer that it is linked to. */
  customer?: number;
  /** `<` from the customer, `>` a reply, `!` one that failed, `?` one of unknown outcome, `[image]`. */
  lines: readonly string[];
  /** Since the last message. */
  minutes: number;
  /**
   * Does not identify the customer: three talks with different names carry customer 0, one of them
   * on the douyin account.
   */
  name: string;
  /** What the consultation is about, unless its first words say so */
  need?: string;
  /** How many of the customer's last messages nobody has read yet. */
  unread?: number;
}

/** The first two wait for whoever opens the application. */
export const sampleTalks: readonly SampleTalk[] = [
  {
    agent: 'everything',
    consent: 'GRANTED',
    customer: 0,
    lines: [
      '<早上好，我们想采购两台三坐标测量机，麻烦先发一份配置单。',
      '>张经理您好，配置单已发到您的邮箱，请查收。',
      '<收到了。交货期能提前到1月中旬吗？我们18日停产检修，想赶在那时装机。',
      '>标准配置有两台现货，签约后10个工作日可以到厂。',
      '[image]',
      '<这是车间的地基图，麻烦工程师看一下荷载够不够。',
      '!收到，我请工程师核对，一小时内回复您。',
      '<好的。另外发票能开13%的专票吧？',
    ],
    minutes: 12,
    name: '张婉清',
    need: '采购两台三坐标测量机',
    unread: 3,
  },
  {
    agent: 'manager',
    consent: 'GRANTED',
    customer: 1,
    lines: [
      '<上周说的光学平台，隔振方案定了吗？',
      '>方案已经定稿，气浮隔振，固有频率低于2赫兹。',
      '<那报价单今天能给吗？下午三点要上会。',
      '?李总，报价单已发您邮箱，有效期30天。',
    ],
    minutes: 25,
    name: '李文博（苏州澄观光电科技有限公司）',
    unread: 1,
  },
  {
    customer: 2,
    lines: [
      '<你们的分拣线能和我们现有的仓储系统对接吗？二期想一起上。',
      '<接口文档有的话发一份，谢谢。',
    ],
    minutes: 64,
    name: '宁波港联 · 仓储系统二期对接',
  },
  {
    agent: 'manager',
    lines: ['<设备保养周期是多久？', '>每运行2000小时或半年保养一次，以先到者为准。'],
    minutes: 88,
    name: '陈佩瑶',
  },
  {
    agent: 'everything',
    lines: [
      '<主轴有异响，能安排工程师来看看吗？',
      '>可以，请把设备编号发给我。',
      '<CH-2403-118，在昆山工厂。',
      '>已经安排，明天上午9点到厂。',
    ],
    minutes: 130,
    name: '孙浩然',
  },
  {
    agent: 'everything',
    customer: 5,
    lines: ['<样品检测报告什么时候出？', '>预计周五，出来第一时间发您。', '<好，等您消息。'],
    minutes: 190,
    name: '武汉楚江新材料 王工',
  },
  {
    agent: 'everything',
    customer: 0,
    lines: ['<我是张婉清，这是我的私人微信，合同扫描件发这里也可以。', '>好的，收到。'],
    minutes: 245,
    name: '婉清',
  },
  {
    lines: ['<请问有没有适合小批量的视觉检测设备？'],
    minutes: 320,
    name: '江南一叶',
  },
  {
    agent: 'manager',
    consent: 'WITHDRAWN',
    lines: ['<培训名额还有吗？我们想来两个人。', '>有的，下一期1月12日开课，已为您预留。'],
    minutes: 410,
    name: '周凯',
  },
  {
    agent: 'manager',
    closed: true,
    customer: 6,
    lines: ['<冷库门口的扫码器装好了，谢谢。', '>不客气，有问题随时联系。'],
    minutes: 1520,
    name: '青岛远洲冷链物流 客服对接',
  },
  {
    agent: 'everything',
    closed: true,
    lines: ['<发票抬头写错了，能重开吗？', '>可以，新发票今天寄出。', '<收到，谢谢。'],
    minutes: 1610,
    name: '赵雅宁',
  },
  {
    agent: 'manager',
    closed: true,
    lines: ['<备件清单有更新吗？', '>已更新，发您邮箱了。'],
    minutes: 1780,
    name: '马晓彤',
  },
  {
    agent: 'manager',
    closed: true,
    lines: ['<导轨润滑用哪种油？', '>32号导轨油，每班加注一次。'],
    minutes: 2320,
    name: '郑启明',
  },
  {
    agent: 'everything',
    customer: 7,
    lines: ['<洁净车间的机型有医疗行业的案例吗？', '>有三家，案例资料稍后发您。'],
    minutes: 505,
    name: '合肥庐阳医疗器械 采购部',
  },
  {
    agent: 'manager',
    closed: true,
    lines: ['<能不能参观一下你们的展厅？', '>欢迎，周一到周五都可以，来前告诉我一声。'],
    minutes: 3050,
    name: '冯立群',
  },
  {
    agent: 'manager',
    closed: true,
    lines: ['<上次的软件升级包打不开。', '>压缩包已重新上传，请再试一次。', '<可以了。'],
    minutes: 3400,
    name: '许思齐',
  },
  {
    agent: 'everything',
    closed: true,
    customer: 10,
    lines: ['<环评需要的噪声数据在哪里？', '>在说明书第47页，我也单独发您一份。'],
    minutes: 4330,
    name: '南京栖霞环保工程 沈工',
  },
  {
    agent: 'manager',
    closed: true,
    lines: ['<春节前还能发货吗？', '>1月20日前下单可以。'],
    minutes: 5100,
    name: '吴悦',
  },
  {
    agent: 'everything',
    closed: true,
    lines: ['<设备搬迁你们负责吗？', '>可以负责拆装和校准，运输由您安排。'],
    minutes: 5900,
    name: '林间小鹿',
  },
  {
    agent: 'manager',
    closed: true,
    lines: ['<保修期从哪天算？', '>从验收合格之日起一年。'],
    minutes: 7200,
    name: '何俊杰',
  },
  {
    agent: 'manager',
    closed: true,
    customer: 14,
    lines: ['<通讯协议支持Modbus TCP吗？', '>支持，寄存器表已发您。'],
    minutes: 8800,
    name: '天津海河自动化 刘工',
  },
  {
    agent: 'everything',
    closed: true,
    lines: ['<二手设备回收吗？', '>可以以旧换新，需要先评估。'],
    minutes: 10_100,
    name: '钱志远',
  },
  {
    agent: 'manager',
    closed: true,
    lines: ['<名片收到了，后续联系。', '>好的，期待合作。'],
    minutes: 600_000,
    name: '黄书瑶',
  },
  {
    account: 'douyin',
    lines: ['<看了你们的直播，想要一份检测设备的价目表。'],
    minutes: 47,
    name: '精工小何',
  },
  {
    account: 'douyin',
    customer: 0,
    lines: ['<云杉精密的，想了解直播里那款便携测量臂。', '<可以上门演示吗？'],
    minutes: 215,
    name: '云杉精密采购',
  },
  {
    account: 'douyin',
    closed: true,
    lines: ['<视频里的设备多少钱？'],
    minutes: 2900,
    name: '阿亮讲机械',
  },
];
