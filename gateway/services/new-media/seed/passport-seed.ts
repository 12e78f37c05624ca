/*
 * Builds the visual passports a tenant starts with, by joining short scene descriptions with one
 * shared set of camera directions. Each scene yields one passport: its place, light, things and
 * people are woven into two sentences, and the camera paragraphs follow unchanged. What differs
 * between passports therefore belongs in the scene table, and what holds for all of them in the
 * camera list. The function returns new records at each call, so tenants do not share them.
 */
import type { VideoTemplate } from '../../../../src/api/agent/new-media/passports';
import { seedId } from '../../../core/seed';
import type { StoredPassport } from '../media-book';

/**
 * What varies from one passport to the next. Place, light and things are set into running Chinese
 * sentences that bring their own punctuation, so the texts carry no full stop at the end.
 */
interface Scene {
  light: string;
  name: string;
  /**
   * Left out where one person carries the scene. The prompt then drops the semicolon together with
   * the partner, and the supporting role becomes an empty string instead of undefined.
   */
  partner?: string;
  place: string;
  protagonist: string;
  /**
   * Handed on unchanged as the passport's template style. In this table the scenes with a partner
   * are the reversal dramas, and those without one are the restrained demonstrations.
   */
  template: VideoTemplate;
  things: string;
}

/**
 * The position in this list goes into the passport's id: the first scene is numbered 0, the fifth
 * 4. A scene put in between shifts the number of those behind it, so new ones belong at the end.
 */
const scenes: readonly Scene[] = [
  {
    light: '清晨的自然光从高窗斜射进来，地面有一道明显的光带',
    name: '车间晨会：质量主管与班长',
    partner: '四十岁班长，灰色工装，袖口挽起，手里拿着点检板',
    place: '早班前的机加工车间，设备还没有启动，通道尽头是成品检验区',
    protagonist: '三十五岁女质量主管，短发，深蓝色工装外套，胸前挂着胸牌',
    template: 'SHORT_DRAMA_REVERSAL',
    things: '检验台、卡尺、一盘待检的轴套和贴着红色标签的不良品盒',
  },
  {
    light: '傍晚的暖光与台灯交错，窗外的厂房已经亮灯',
    name: '厂长办公室：一通投诉电话',
    partner: '三十岁销售经理，浅色衬衫，手机一直亮着',
    place: '二楼的厂长办公室，透过玻璃能看到整条装配线',
    protagonist: '五十岁厂长，深色夹克，鬓角花白，说话不紧不慢',
    template: 'SHORT_DRAMA_REVERSAL',
    things: '桌上的样件、翻开的检验记录本和一台显示产线数据的屏幕',
  },
  {
    light: '均匀的冷白色顶光，仪器屏幕在脸上留下一点蓝光',
    name: '检测室实操：从放件到出报告',
    place: '恒温检测室，白色台面，墙上只有一张温度记录表',
    protagonist: '二十八岁检测工程师，白色工作服，戴细框眼镜',
    template: 'WORKPLACE_RESTRAINED_DEMO',
    things: '检测设备、标准件、装着样件的托盘和打印出来的尺寸报告',
  },
  {
    light: '阴天的漫射光，叉车经过时车灯扫过货架',
    name: '来料仓库：第四件的尺寸',
    partner: '供应商送货员，橙色背心，站在车尾等签收',
    place: '原材料仓库的收货口，卷帘门半开，外面停着货车',
    protagonist: '四十五岁仓库主管，军绿色外套，口袋里插着笔',
    template: 'SHORT_DRAMA_REVERSAL',
    things: '刚拆封的料箱、送货单、电子秤和一台手持扫码枪',
  },
  {
    light: '上午的侧光，百叶窗在会议桌上投下细细的影子',
    name: '小会议室：三步看懂停机原因',
    place: '生产部的小会议室，白板上写着上周的产量',
    protagonist: '三十八岁生产经理，浅灰色毛衣，随身带着笔记本电脑',
    template: 'WORKPLACE_RESTRAINED_DEMO',
    things: '投影屏、三杯茶、一叠停机记录单和一支红色白板笔',
  },
];

/** How every one of them is filmed */
const camera = [
  '镜头语言：全片使用 50mm 定焦，机位与人物视线齐平，不俯拍、不仰拍。开场先给道具特写，再后退到人物半身，让观众先看到问题，后看到人。两人对话时使用正反打，越肩镜头保留前景人物的肩线，保证两个人始终在同一个空间里。人物走动时镜头跟随，速度与步速一致，不使用变焦推拉。',
  '景深与构图：人物面部清晰，背景保留可以辨认的工作环境，虚化不超过两档光圈。人物放在画面左侧或右侧三分之一处，另一侧留给界面演示的浮层。竖屏时头顶留白不超过画面的十分之一，底部五分之一留给单行字幕，不放重要道具。',
  '色彩与质感：整体偏中性，皮肤颜色自然，不加滤镜。金属零件保留真实的高光，不锈钢和铝件要能看出差别。深色衣物保留褶皱细节，不允许出现品牌标识、真实姓名、车牌和客户图纸。墙面文字一律虚化，屏幕内容以后期合成的真实界面为准。',
  '表演与节奏：人物像平常上班一样说话，不看镜头，不做夸张表情。每句台词之后留半秒停顿，用动作接上下一句，例如放下零件、合上记录本、抬头看时间。情绪只推进一次，从着急到放心，不反复。结尾停在一个普通的工作动作上，不摆姿势，不竖大拇指。',
  '连续性要求：同一集内人物的服装、发型、胸牌位置和手中道具不变；光线方向不变；桌面物品的摆放以第一个镜头为准。切入软件界面时背景声音继续，界面演示结束后回到同一个机位。若需要补拍，先核对第一个镜头的截图，再开始生成。',
  '声音要求：现场声保留设备的低频底噪，人声始终在前。对白与口型同步，旁白与人物不同声线，不使用背景音乐盖过讲解。手机铃声、敲门声等音效只在推动情节时出现，每集最多两次。',
  '运镜顺序：第一镜固定机位拍道具，停留两秒，让观众看清问题出在哪里；第二镜缓慢横移，从道具带到说话的人；第三镜切到界面演示，画面保持水平，不旋转、不裁切；第四镜回到人物，镜头向后退半步，露出正常运转的现场。每次切换都落在一句话说完之后，不在台词中间剪断；每一镜结束前停一拍，方便后期接上下一句。转场只用硬切，不用闪白、翻页和粒子效果。手持镜头允许轻微晃动，幅度以看不出抖动为限，界面文字在任何时候都要能够读清。',
];

/** Those that every tenant finds; no people are on the pictures that keep their scenes. */
export const builtInPassports = (): StoredPassport[] =>
  scenes.map(({ light, name, partner, place, protagonist, template, things }, at) => ({
    avatars: [],
    id: seedId('media-passport', at),
    passportName: name,
    protagonistPrompt: protagonist,
    referenceImageMode: 'SCENE_ENVIRONMENT',
    sceneLightingPrompt: [
      `场景：${place}。${light}。画面里固定出现${things}，位置从头到尾不变。`,
      `人物与空间：${protagonist}${partner ? `；${partner}` : ''}。人物在这个空间里有自己的位置，开口之前先做手里的事，说完再看向对方。`,
      ...camera,
    ].join('\n'),
    supportingRolePrompt: partner ?? '',
    templateStyle: template,
  }));
