/*
 * Keeps the step-by-step help texts and finds those that fit a typed question. Both exported
 * functions start from the entries whose page the user has, so help for a page somebody lacks is
 * neither listed nor offered as an answer. helpDocsOf hands out the plain texts, while helpFor
 * matches the patterns of an entry against the question and ranks the hits. The matching is by
 * keywords alone: the first pattern of an entry decides whether it is considered, and the others
 * decide how well it fits.
 */
import type { HelpDoc } from '../../../src/api/agent/help-assistant';
import type { GatewayUser } from '../../core/types';

/**
 * The order of words matters: the first pattern names the subject and has to match, the later ones
 * describe what is to be done with it. An entry with an empty list would be shown in the help but
 * could not be found by a question.
 */
interface Entry extends HelpDoc {
  /** It is for those who have this page; for everybody unless given. */
  page?: string;
  /** What somebody asks who needs it */
  words: readonly RegExp[];
}

/**
 * Shared by the entries for handing over a lead and a customer, so that both understand the same
 * wording. 转给 is matched here, while 转成客户 is not and belongs to the conversion of a lead.
 */
const HANDED_OVER = /移交|转交|转给|交接|换负责人|变更负责人/;

/**
 * Position breaks ties, because entries that fit equally well keep this order. 如何删除合同 matches just
 * the subject of both contract entries, so the one for a new contract wins by standing first.
 * Names within “ ” in the steps are compared by a test with the texts of the user interface and
 * have to be changed together with them; a quotation that contains ？ is exempt as a sample
 * question. A subject pattern that is too broad makes its entry a candidate for unrelated
 * questions.
 */
const entries: readonly Entry[] = [
  {
    id: 'lead-new',
    page: '/sales/leads',
    steps: [
      '打开“线索”，点击“新增”。',
      '填写“线索名称”，并补充“企业名称”和“联系人姓名”。',
      '点击“保存”，核对同名提示后点击“确认”。',
    ],
    title: '新增线索',
    words: [/线索/, /新增|新建|录入|添加|登记|创建/],
  },
  {
    id: 'lead-export',
    page: '/sales/leads',
    steps: [
      '在“线索”中查询要导出的线索，点击“导出”。',
      '填写“导出目的”，选择“文件格式”。',
      '点击“确认”，文件只含脱敏后的资料。',
    ],
    title: '导出线索',
    words: [/线索/, /导出/],
  },
  {
    id: 'lead-import',
    page: '/sales/lead-imports',
    steps: [
      '打开“线索导入”，点击“下载模板”并填写。',
      '点击“导入预检”，选择填好的文件。',
      '核对预检结果后确认导入。',
    ],
    title: '批量导入线索',
    words: [/线索/, /导入|批量/],
  },
  {
    id: 'lead-convert',
    page: '/sales/leads',
    steps: [
      '在“线索”列表找到这条线索，点击“确认有效”。',
      '再点击“转客户”，核对“客户名称”。',
      '有同名客户时，在“同名客户处理方式”中选择合并或另建，再点击“确认”。',
    ],
    title: '把线索转为客户',
    words: [/线索/, /转(为|成|化为)?客户|转化|转换|有效/],
  },
  {
    id: 'lead-transfer',
    page: '/sales/leads',
    steps: [
      '在“线索”列表找到这条线索，在“更多”中点击“移交”。',
      '选择“目标成员”，填写“原因”。',
      '点击“确认”，对方即成为负责人。',
    ],
    title: '把线索移交给同事',
    words: [/线索/, HANDED_OVER],
  },
  {
    id: 'customer-new',
    page: '/sales/customers',
    steps: [
      '打开“客户”，点击“新增”。',
      '填写“客户名称”和“建档依据”，核对“负责人”。',
      '点击“保存”。',
    ],
    title: '新增客户',
    words: [/客户/, /新增|新建|录入|添加|建档|创建/],
  },
  {
    id: 'customer-share',
    page: '/sales/customer-operations',
    steps: [
      '打开“客户协作与公海”，选择客户。',
      '在“共享权限”中选择“共享给”的同事和“访问权限”。',
      '点击“保存共享”；不再需要时点击“撤销共享”。',
    ],
    title: '把客户共享给同事',
    words: [/共享|分享/, /客户|同事/],
  },
  {
    id: 'customer-transfer',
    page: '/sales/customer-operations',
    steps: [
      '打开“客户协作与公海”，选择您负责的客户；同事的客户由管理员移交。',
      '在“目标负责人”中选择同事，填写“变更原因”。',
      '点击“确认移交”，同事即成为负责人。',
    ],
    title: '把客户移交给同事',
    words: [/客户/, HANDED_OVER],
  },
  {
    id: 'contact-new',
    page: '/sales/contacts',
    steps: [
      '打开“联系人”，点击“新增”。',
      '选择“所属客户”，填写“联系人姓名”。',
      '点击“保存”；电话和邮箱在这位联系人的“联系方式”中添加。',
    ],
    title: '新增联系人',
    words: [/联系人/, /新增|新建|录入|添加|登记|创建/],
  },
  {
    id: 'follow-up',
    page: '/sales/follow-ups',
    steps: [
      '打开“跟进动态”，在左侧选择客户、线索或商机。',
      '填写“跟进内容”，需要时约定下次联系时间。',
      '点击“建立跟进记录”。',
    ],
    title: '记录一次跟进',
    words: [/跟进|沟通|拜访/, /记录|新增|填写|登记|添加|写/],
  },
  {
    id: 'pool',
    page: '/sales/customer-operations',
    steps: [
      '打开“客户协作与公海”，选择公海中的客户。',
      '核对客户资料后点击“领取客户”，您即成为负责人。',
      '不再跟进的客户，填写“变更原因”后点击“释放到公海”。',
    ],
    title: '领取和释放公海客户',
    words: [/公海/, /领取|认领|释放|退回|看/],
  },
  {
    id: 'opportunity-new',
    page: '/sales/opportunities',
    steps: [
      '打开“商机”，点击“新增”。',
      '点击“选择客户”，填写“商机名称”“预计金额”和“预计成交日期”。',
      '点击“保存”。',
    ],
    title: '新增商机',
    words: [/商机/, /新增|新建|录入|添加|登记|创建/],
  },
  {
    id: 'opportunity',
    page: '/sales/opportunities',
    steps: [
      '打开“商机”，在这条商机的“更多”中点击“推进阶段”。',
      '按提示补齐本阶段需要的资料和附件。',
      '点击“确认”。',
    ],
    title: '推进商机阶段',
    words: [/商机/, /阶段|推进|赢单|失单/],
  },
  {
    id: 'contract',
    page: '/sales/commercial',
    steps: [
      '打开“产品与交易”，选择“合同”，点击“新增”。',
      '选择客户与产品明细，点击“保存”。',
      '在这份合同的“更多”中点击“提交审批”，选择审批流程后点击“确认发起审批”。',
    ],
    title: '新增合同并提交审批',
    words: [/合同|签约/, /新增|新建|创建|提交|发起/],
  },
  {
    id: 'contract-change',
    page: '/sales/commercial',
    steps: [
      '打开“产品与交易”，选择“合同”；草稿可直接点击“编辑”。',
      '已通过的合同不能再修改：点击“新增”，为增加或调整的部分另建补充合同并提交审批。',
      '已通过但未关联商机的合同，可点击“编辑”补选一次。',
      '登记有误且还没有回款和开票的合同，在“更多”中点击“作废”，再重新建立。',
    ],
    title: '变更合同',
    words: [/合同|签约/, /变更|更改|修改|改|调整|补充|追加/],
  },
  {
    id: 'payment',
    page: '/sales/commercial',
    steps: [
      '打开“产品与交易”，选择“回款”，点击“新增”。',
      '选择审批已通过的合同，填写实收金额和日期，点击“保存”。',
      '在这笔回款的“更多”中点击“提交审批”。',
    ],
    title: '登记回款',
    words: [/回款|收款|实收|到账/, /登记|新增|录入|填写|提交/],
  },
  {
    id: 'workflow',
    page: '/office/definitions',
    steps: [
      '打开“流程管理”，点击“新建流程”，为每个节点选择“审批人”，点击“确认”。',
      '在流程详情中点击“发布流程”，同事即可选用。',
      '需要修改时先点击“停用流程”，编辑后重新发布；已有申请按原流程办理。',
    ],
    title: '设置审批流程',
    words: [/流程/, /新建|新增|创建|设置|配置|修改|调整|发布|停用/],
  },
  {
    id: 'approval',
    page: '/office/approvals',
    steps: [
      '打开“申请与审批”，选择“待我审批”。',
      '点击“查看并办理”，核对申请内容。',
      '点击“通过当前节点”或“驳回申请”，填写意见后点击“确认”。',
    ],
    title: '办理等我审批的申请',
    words: [/审批|申请/, /待我|等我|办理|通过|驳回|处理|审批/],
  },
  {
    id: 'invoice',
    page: '/sales/invoices',
    steps: [
      '打开“发票”，点击“新增”。',
      '选择“已通过的合同”，填写“开票抬头”和“申请金额”，点击“保存”。',
      '在这份申请的“更多”中点击“提交审批”；通过后由财务“登记开票”。',
    ],
    title: '申请开票',
    words: [/发票|开票/, /申请|开|怎么|如何/],
  },
  {
    id: 'visit',
    page: '/sales/visits',
    steps: [
      '打开“客户回访”，点击“新增”。',
      '选择客户，填写“计划时间”和“回访目的”，点击“保存”。',
      '联系后在这条回访的“更多”中点击“完成回访”。',
    ],
    title: '安排客户回访',
    words: [/回访/, /安排|新增|新建|登记|完成|怎么|如何/],
  },
  {
    id: 'report',
    page: '/agent/reports',
    steps: [
      '打开“销售报告”，点击“生成报告草稿”，选择日报或周报。',
      '核对正文，填写“人工说明”和“修改理由”，点击“保存人工说明”。',
      '点击“核对并确认报告”，再点击“载入员工日报/周报”。',
    ],
    title: '写销售日报和周报',
    words: [/日报|周报|销售报告/, /写|生成|提交|怎么|如何/],
  },
  {
    id: 'calendar',
    page: '/office/calendar',
    steps: ['打开“我的日程”，点击“新建日程”。', '填写“标题”和起止时间。', '点击“保存日程”。'],
    title: '新建日程',
    words: [/日程|会议|日历/, /新建|新增|安排|创建|添加/],
  },
  {
    id: 'task',
    page: '/office/tasks',
    steps: [
      '打开“我的任务”，点击“新建任务”。',
      '填写任务内容和截止时间，点击“保存”。',
      '需要同事完成时，点击“委派”并选择接收人。',
    ],
    title: '新建和委派任务',
    words: [/任务|待办/, /新建|新增|创建|委派|转交|安排/],
  },
  {
    id: 'punch',
    page: '/hr/attendance',
    steps: [
      '打开“考勤与请假”，点击“上班打卡”。',
      '选择本人适用的班次并确认。',
      '下班时点击“下班打卡”。',
    ],
    title: '上下班打卡',
    words: [/打卡|考勤|签到/],
  },
  {
    id: 'leave',
    page: '/hr/attendance',
    steps: [
      '打开“考勤与请假”，点击“申请请假”。',
      '填写起止时间和“申请原因”，点击“保存”。',
      '在这条申请的“更多”中点击“提交审核”，选择审核人并确认。',
    ],
    title: '申请请假',
    words: [/请假|休假|年假|病假/, /申请|提交|怎么|如何/],
  },
  {
    id: 'password',
    steps: [
      '点击右上角的头像，选择“我的设置”。',
      '打开“登录安全”，点击“修改密码”。',
      '在统一认证平台完成修改后重新登录。',
    ],
    title: '修改登录密码',
    words: [/密码|口令/, /修改|更换|忘|重置/],
  },
  {
    id: 'figures',
    page: '/bi/reports',
    steps: [
      '在助手中选择“数据问数”，输入问题，例如“本月回款有多少？”。',
      '点击“发送”；不清楚怎样提问时，点击“示例问题”。',
      '需要核对时展开“查看明细（单独计量）”，点击“读取当前有权明细”。',
    ],
    title: '用一句话查询业务数据',
    words: [/数据|指标|业绩|问数/, /查询|查看|统计|提问|怎么问/],
  },
];

/**
 * The page is looked up as a key of the user's pages, whatever value is stored under it. Entries
 * without a page, such as the one for the password, pass for everybody.
 */
const readable = ({ pages }: GatewayUser) => entries.filter(({ page }) => !page || page in pages);

/**
 * Picks the three public fields one by one, which keeps the page and the patterns out of the
 * answer. A field added to HelpDoc has to be added here too.
 */
export const helpDocsOf = (user: GatewayUser): HelpDoc[] =>
  readable(user).map(({ id, steps, title }) => ({ id, steps, title }));

/** Those whose subject is in the question, the one that fits best first; whole when all of it fits. */
export function helpFor(question: string, user: GatewayUser): (HelpDoc & { whole: boolean })[] {
  // Counts the patterns that match, not how often they match. For 如何审批合同 the approval entry scores
  // 2, since 审批 satisfies both of its patterns, and the new contract scores 1 for 合同, so approval
  // comes first although it stands later in the list. The patterns carry no global flag, so
  // testing one repeatedly gives the same result.
  const fitting = ({ words }: Entry) => words.filter((word) => word.test(question)).length;
  // The filters return a new array, so sorting does not disturb the shared list. whole means that
  // the score equals the number of patterns: an entry with a single pattern, such as the one for
  // clocking in, is whole as soon as its subject is found. Without a matching subject the result
  // is empty, and the caller has to deal with that.
  return readable(user)
    .filter(({ words: [subject] }) => subject?.test(question))
    .sort((one, other) => fitting(other) - fitting(one))
    .map((entry) => ({ ...entry, whole: fitting(entry) === entry.words.length }));
}
