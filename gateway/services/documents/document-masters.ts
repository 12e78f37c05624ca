/*
 * Keeps the document masters that tenants upload and hands out their text for writing contracts
 * and quotations. An upload is read and checked, stored as a draft, and can be written from once
 * it is published; disabling ends that. The routes and textFor work on one list held in memory, in
 * which the newest master comes first. The platform's own master is not in that list: it is added
 * to the answer when masters are listed, and choosing no id stands for it.
 */
import type { DocumentCategory, DocumentTemplate } from '../../../src/api/sales/contract-documents';
import { notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { readMaster, requiredSlots, type MasterText } from './master-file';
import { refusal } from './office-files';

/**
 * Adds what the gateway needs for itself to the public template. answerOf takes category, tenantId
 * and text off again before a master leaves through a route.
 */
interface StoredMaster extends DocumentTemplate {
  category: DocumentCategory;
  id: string;
  tenantId: string;
  text: MasterText;
}

const path = '/crm-api/v1/document-templates';
/**
 * Right needed to upload and to disable. Publishing asks for a different one, so the two can be
 * given to different people.
 */
const managers = { buttons: ['CRM_CONFIG_MANAGE'] };

const platformNames: Readonly<Record<DocumentCategory, string>> = {
  PURCHASE_CONTRACT: '平台标准软件及服务购买合同母版',
  QUOTATION: '平台标准正式产品报价单母版',
};

/** The masters of the tenants, newest first. */
export function documentMasters() {
  const masters: StoredMaster[] = [];
  const of = (tenantId: null | string, category: DocumentCategory) =>
    masters.filter((master) => master.tenantId === tenantId && master.category === category);

  return {
    masters,
    of,
    /** The text to write from; nothing for the platform's own master. */
    textFor(
      user: GatewayUser,
      category: DocumentCategory,
      id: null | string | undefined,
    ): MasterText | undefined {
      // No id means the platform's master, and undefined tells the caller to use the built-in
      // wording.
      if (!id) return undefined;
      // Searching within the user's tenant and the wanted category means that an id from another
      // tenant, or of a quotation master given for a contract, ends in the same refusal as an
      // unknown one.
      const master = of(user.tenantId, category).find((one) => one.id === id);
      if (master?.templateState === 'PUBLISHED') return master.text;
      throw refusal('所选母版已停用或不存在，请重新选择。');
    },
  };
}

export function registerDocumentMasters(gateway: Gateway): void {
  const { masters, of } = gateway.part(documentMasters);

  const answerOf = ({ category, tenantId, text, ...master }: StoredMaster): DocumentTemplate =>
    master;

  gateway.get<never, DocumentTemplate[]>(path, ({ query, tenantId }) => {
    const category = categoryOf(query.get('category'));
    const own = of(tenantId, category);
    // Has no id, unlike the stored masters, and counts as the default just as long as no master of
    // the tenant does.
    const platform: DocumentTemplate = {
      isDefault: !own.some(({ isDefault }) => isDefault),
      revision: 1,
      slots: requiredSlots[category].map((key) => ({ key })),
      sourceKind: 'PLATFORM_BUILTIN',
      templateCode: `PLATFORM_${category}`,
      templateName: platformNames[category],
      templateState: 'PUBLISHED',
    };
    return [...own.map(answerOf), platform];
  });

  gateway.post<Record<string, string>, DocumentTemplate>(
    path,
    async ({ body, files, tenantId }) => {
      const category = categoryOf(body.docCategory);
      const templateCode = body.templateCode?.trim() ?? '';
      const templateName = body.templateName?.trim() ?? '';
      const file = files.get('file');
      if (!templateCode || templateCode.length > 64) throw refusal('请填写母版编码，最多64字。');
      if (!templateName || templateName.length > 160) throw refusal('请填写母版名称，最多160字。');
      if (!file) throw refusal('请选择母版文件。');
      // Throws before anything is stored if the file cannot be used. The revision is counted after
      // this wait, with no further wait before the master is added, so two uploads of the same
      // code cannot get the same number.
      const { slots, text } = await readMaster(file, category);
      const earlier = of(tenantId, category).filter((one) => one.templateCode === templateCode);
      // Uploading a known code again adds a master and leaves the earlier ones untouched: with two
      // stored under that code, the new one is revision 3.
      const master: StoredMaster = {
        category,
        id: crypto.randomUUID(),
        isDefault: false,
        revision: earlier.length + 1,
        slots: slots.map((key) => ({ key })),
        sourceKind: 'TENANT_CUSTOM',
        templateCode,
        templateName,
        templateState: 'DRAFT',
        tenantId,
        text,
      };
      masters.unshift(master);
      return answerOf(master);
    },
    managers,
  );

  function masterOf(id: string | undefined, tenantId: string): StoredMaster {
    const master = masters.find((one) => one.id === id && one.tenantId === tenantId);
    if (!master) throw notFound('母版不存在。');
    return master;
  }

  gateway.post<{ setAsDefault: boolean }, DocumentTemplate>(
    `${path}/:id/publish`,
    ({ body, params, tenantId }) => {
      const master = masterOf(params.id, tenantId);
      master.templateState = 'PUBLISHED';
      // Clears the flag on the others of the same tenant and category, so one default remains.
      // Without setAsDefault the flags stay as they were.
      if (body.setAsDefault) {
        for (const other of of(tenantId, master.category)) other.isDefault = other === master;
      }
      return answerOf(master);
    },
    { buttons: ['CRM_CONFIG_PUBLISH'] },
  );

  gateway.put(
    `${path}/:id/disable`,
    ({ params, tenantId }) => {
      const master = masterOf(params.id, tenantId);
      master.templateState = 'DISABLED';
      // A disabled master must not stay the default; once the flag is gone, the list shows the
      // platform's master as default again.
      master.isDefault = false;
    },
    managers,
  );
}

/**
 * Anything other than QUOTATION, including a missing value, counts as a purchase contract and is
 * not refused.
 */
const categoryOf = (value: unknown): DocumentCategory =>
  value === 'QUOTATION' ? 'QUOTATION' : 'PURCHASE_CONTRACT';
