/*
 * Builds the customers that the gateway starts with. Every variation, such as age, owner, pool
 * stay, share, status or a missing number, follows from the index by remainders, so the same users
 * and clock give the same customers. seedCustomers crosses the names with the branches and hands
 * each result to seedCustomer, which derives the rest. The owner, the pool stay, the shares and
 * the histories of a customer describe the same facts and have to be changed together.
 */
import type { Gateway, GatewayUser } from '../../core/types';
import { seedId } from '../../core/seed';
import type { StoredCustomer } from './customer-book';

const names = [
  ...['杭州云杉精密仪器', '苏州澄观光电科技', '宁波港联供应链管理', '深圳南岭智能装备股份'],
  ...['成都锦程食品检测', '武汉楚江新材料', '青岛远洲冷链物流', '合肥庐阳医疗器械'],
  ...['佛山禅城陶艺建材', '西安雁塔软件服务', '南京栖霞环保工程', '厦门鹭岛进出口贸易'],
  ...['长沙岳麓生物科技', '郑州中原粮油机械', '天津海河自动化', '无锡太湖纺织科技'],
  ...['重庆两江汽车零部件', '济南泉城数据服务', '福州榕城新能源', '昆明滇池花卉供应'],
  ...['大连北岸船舶配套', '沈阳铁西重型机床', '石家庄燕赵制药设备', '太原晋阳矿山安全'],
  ...['南昌赣江电子元件', '贵阳黔灵大数据', '南宁邕江制糖设备', '海口椰林酒店用品'],
  ...['兰州黄河石化仪表', '乌鲁木齐天山农业科技'],
];
const branches = ['有限公司', '有限公司（华东分公司）', '（集团）有限公司'];
const day = 24 * 60 * 60 * 1000;

/**
 * True for 6, 17, 28 and so on up to 83, eight of the ninety. None of these is INACTIVE too, as
 * the two remainder rules first meet at 94.
 */
const inPool = (index: number) => index % 11 === 6;
/** Taken over without an owner: an administrator still has to assign one. */
const unassigned = 53;

/** Days since a customer was filed; some of those without business so far are new. */
const ageOf = (index: number) =>
  index % 8 === 1 && index < 40 ? index * 0.4 + 2 : index * 1.3 + 25;

/** Some ninety customers of the first tenant, owned by its sales staff, and two of the other one. */
export function seedCustomers(gateway: Gateway): StoredCustomer[] {
  const start = gateway.clock.now();
  // The tenant of the first user is home. A user whose tenantId is null counts as neither home nor
  // foreign.
  const home = gateway.users.filter(({ tenantId }) => tenantId === gateway.users[0]?.tenantId);
  const owners = home.slice(0, 3);
  const foreign = gateway.users.filter(
    ({ tenantId }) => tenantId !== null && tenantId !== home[0]?.tenantId,
  );
  // The branches form the outer loop, so the first name gets the indexes 0, 30 and 60. As 30 is
  // divisible by 3, three owners mean that all branches of a name belong to the same one.
  const ours = branches
    .flatMap((branch) => names.map((name) => `${name}${branch}`))
    .map((name, index) =>
      seedCustomer(name, index, owners[index % owners.length], owners[1], start),
    );
  // Starting at 900 keeps these ids clear of 0 to 89. Without a neighbour they are never shared.
  const theirs = ['上海静安影像诊断中心', '北京海淀康复器械有限公司'].map((name, index) =>
    seedCustomer(name, 900 + index, foreign[0], undefined, start),
  );
  return [...ours, ...theirs];
}

function seedCustomer(
  name: string,
  index: number,
  owner: GatewayUser | undefined,
  neighbour: GatewayUser | undefined,
  start: number,
): StoredCustomer {
  const id = seedId('customer', index);
  // Index 9 was filed 9 * 0.4 + 2 = 5.6 days ago, index 10 already 10 * 1.3 + 25 = 38.
  const createdAt = new Date(start - ageOf(index) * day).toISOString();
  // Index 9 last changed 3.33 days and an hour ago. The factor 0.37 lies below both 0.4 and 1.3,
  // so no customer is changed before it was filed.
  const updatedAt = new Date(start - index * 0.37 * day - 60 * 60 * 1000).toISOString();
  // Index 53 is not in the pool either, since 53 % 11 is 9. That leaves it with neither owner nor
  // stay, which is what the assign flag in customerActions asks for.
  const firstOwner = index === unassigned ? null : (owner?.id ?? null);
  const ownerUserId = inPool(index) ? null : firstOwner;
  const shareAccess = index % 2 === 0 ? 'EDIT' : 'READ';
  // With three owners, index 14 is shared because 14 % 3 picks the third, while 7 is not, as 7 % 3
  // picks the neighbour itself.
  const shared = index % 7 === 0 && neighbour && neighbour.id !== owner?.id && !inPool(index);
  // ownerHistory runs from newest to oldest: the release stands before the first assignment, and
  // keeperOf reads the last entry to find the first owner. shares holds what is valid now and has
  // to match the newest entry of shareHistory.
  return {
    createdAt,
    customerNumber:
      index % 13 === 12
        ? ''
        : `KH-${createdAt.slice(0, 7).replace('-', '')}-${String(index + 1).padStart(4, '0')}`,
    id,
    mergeHistory: [],
    name,
    ownerHistory: [
      ...(inPool(index)
        ? [
            {
              action: 'RELEASED',
              changedAt: updatedAt,
              changedByUserId: owner?.id ?? '',
              newOwnerUserId: null,
              previousOwnerUserId: owner?.id ?? null,
              reason: '三个月没有采购计划，请其他同事跟进',
              requestId: seedId('customer-release', index),
            },
          ]
        : []),
      ...(firstOwner
        ? [
            {
              action: 'INITIAL_ASSIGNMENT',
              changedAt: createdAt,
              changedByUserId: 'SYSTEM',
              newOwnerUserId: firstOwner,
              previousOwnerUserId: null,
              reason: 'initial owner',
              requestId: '',
            },
          ]
        : []),
    ],
    ownerUserId,
    poolHistory: inPool(index)
      ? [
          {
            claimedAt: null,
            claimedByUserId: null,
            customerId: id,
            customerName: name,
            enteredAt: updatedAt,
            enteredByUserId: owner?.id ?? '',
            id: seedId('pool-stay', index),
            previousOwnerUserId: owner?.id ?? null,
            reason: '三个月没有采购计划，请其他同事跟进',
            source: 'RELEASED',
            status: 'AVAILABLE',
          },
        ]
      : [],
    shareHistory: shared
      ? [
          {
            action: 'GRANTED',
            changedAt: createdAt,
            changedByUserId: owner?.id ?? '',
            fromAccess: null,
            id: seedId('customer-share', index),
            toAccess: shareAccess,
            userId: neighbour.id,
          },
        ]
      : [],
    shares: new Map(shared ? [[neighbour.id, shareAccess]] : []),
    sources: [],
    status: index % 9 === 4 ? 'INACTIVE' : 'ACTIVE',
    tenantId: owner?.tenantId ?? '',
    updatedAt,
  };
}
