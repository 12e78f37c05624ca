/*
 * Builds the sample departments, posts, staff and accounts of a gateway as four maps keyed by id.
 * It goes through the tenants found among the given users; each gets a company entry, then its
 * departments, and within each of these come the posts, the users who belong there and the
 * invented colleagues, in that order. The helpers share the maps and a running count of
 * colleagues. Staff numbers follow the size of the staff map, so adding somebody in the middle
 * renumbers everybody after. The lent person comes last, once the departments exist.
 */
import type { Account, Department, Post, StaffMember } from './directory';
import { staff as accountHolders, tenants } from './people';
import { seedId } from './seed';
import type { GatewayUser } from './types';

interface SampleDepartment {
  /** Colleagues who never sign in here. */
  colleagues?: number;
  /** The company unless given. */
  parent?: string;
  /**
   * The order counts: a manager gets the last title, other account holders the first, and
   * colleagues take them in turn.
   */
  posts: readonly string[];
}

/** Of the first tenant. The offices come last, so that some accounts stand behind everybody else. */
const sampleDepartments: Record<string, SampleDepartment> = {
  销售中心: { posts: ['销售总监'] },
  华东销售一部: { parent: '销售中心', posts: ['客户经理', '销售主管'] },
  生产制造部: { colleagues: 126, posts: ['装配技师', '数控操作员', '质检员', '生产调度'] },
  客户服务部: { colleagues: 62, posts: ['售后工程师', '客服专员'] },
  财务部: { colleagues: 14, posts: ['会计', '出纳'] },
  人力资源部: { colleagues: 9, posts: ['人事专员', '人事主管'] },
  信息管理部: { posts: ['系统管理员'] },
  总经理办公室: { posts: ['总经理'] },
};

const postRemarks: Readonly<Record<string, string>> = {
  会计: '月结、开票核对与税务申报',
  售后工程师: '设备安装、现场维修与客户培训',
  客户经理: '负责片区客户的商机、报价与回款',
  生产调度: '排产、物料齐套与交期协调',
  装配技师: '主机装配与出厂调试',
  质检员: '来料、过程与出厂检验',
  销售主管: '带领部门完成签约与回款目标',
  销售总监: '统筹各销售部门的目标与重点客户',
};

const surnames = [...'王李张刘陈杨黄赵吴周徐孙马朱胡郭何高罗郑梁谢宋唐许韩冯邓曹彭'];
const givenNames = [
  ...['建国', '秀兰', '志强', '晓燕', '海涛', '丽娟', '文博', '雨桐', '俊杰', '思琪', '立新'],
  ...['春梅', '永康', '佳宁', '振华', '若彤', '国栋', '静雯', '少华'],
];

/** The sample accounts with their colleagues, some of whom have no account. */
export function seedDirectory(users: readonly GatewayUser[]) {
  const accounts = new Map<string, Account>();
  const departments = new Map<string, Department>();
  const posts = new Map<string, Post>();
  const staff = new Map<string, StaffMember>();
  // Runs on across departments, so that names and account ids do not start over in each one.
  let colleagues = 0;
  // Users without a tenant drop out here, as flatMap flattens the empty array to nothing.
  new Set(users.flatMap(({ tenantId }) => tenantId ?? [])).forEach(addTenant);
  addLentPerson();
  return { accounts, departments, posts, staff };

  function addTenant(tenantId: string): void {
    const name = tenants.find(({ id }) => id === tenantId)?.name ?? '本公司';
    const known = tenantId === tenants[0].id ? sampleDepartments : {};
    // A user without a department gets neither a staff entry nor an account in these maps.
    const holders = users.filter((user) => user.tenantId === tenantId && user.department);
    const company = addDepartment(tenantId, name, null);
    const names = new Set([...Object.keys(known), ...holders.map(({ department }) => department)]);
    const ids = new Map<string, string>();
    for (const own of names) {
      const {
        colleagues: count = 0,
        parent = '',
        posts: titles,
      } = known[own] ?? {
        posts: ['业务专员'],
      };
      // A parent has to come earlier in names; a department whose parent is not in ids yet would
      // hang directly below the company.
      const departmentId = addDepartment(tenantId, own, ids.get(parent) ?? company);
      ids.set(own, departmentId);
      const postIds = titles.map((title) => addPost(tenantId, title));
      const place = { departmentId, postIds, tenantId };
      holders
        .filter(({ department }) => department === own)
        .forEach((user) => addHolder(user, place));
      for (let nth = 0; nth < count; nth += 1) addColleague(place, nth);
    }
  }

  /** Of the other tenant, and at work here for a while */
  function addLentPerson(): void {
    const [home, other] = tenants;
    const department = [...departments.values()]
      .filter(({ tenantId }) => tenantId === other.id)
      .at(-1);
    // Without a user of the second tenant there is no department to lend from.
    if (!department) return;
    const place = { departmentId: department.id, postIds: [], tenantId: other.id };
    const person = staff.get(addPerson('邵明远', place));
    // Changes the stored entry itself, to which addPerson gave an empty list.
    if (person) person.sharedWith = [home.id];
  }

  function addDepartment(tenantId: string, name: string, parentId: null | string): string {
    const id = seedId(`department ${tenantId} ${name}`, 0);
    departments.set(id, { id, name, parentId, tenantId });
    return id;
  }

  function addPost(tenantId: string, name: string): string {
    const sort = posts.size + 1;
    const id = seedId(`post ${tenantId} ${name}`, 0);
    const code = `GW${String(sort).padStart(3, '0')}`;
    const remark = postRemarks[name] ?? '';
    posts.set(id, { code, id, name, remark, sort, tenantId, version: 1 });
    return id;
  }

  /** The newcomer's account is not linked yet: it stands beside the staff entry. */
  function addHolder(user: GatewayUser, place: Place): void {
    const leads = user.roles.some(({ code }) => code.endsWith('_manager'));
    // With the posts 客户经理 and 销售主管, a user with a role code ending in _manager becomes 销售主管,
    // anyone else 客户经理.
    const staffId = addPerson(user.name, place, place.postIds.at(leads ? -1 : 0));
    addAccount(user, place, user.id === accountHolders.newcomer.id ? null : staffId);
  }

  function addColleague(place: Place, nth: number): void {
    // Two in a big department have the same name.
    const named = nth === 21 ? colleagues - 1 : colleagues;
    // Steps of 7 through 30 surnames and of 1 through 19 given names repeat a pair only after 570
    // numbers; the 211 sample colleagues stay below that.
    const surname = surnames[(named * 7) % surnames.length];
    const name = `${surname}${givenNames[named % givenNames.length]}`;
    colleagues += 1;
    const postId = place.postIds[nth % place.postIds.length];
    // Only the departments of 126 and 62 colleagues reach number 60; that person has left but
    // keeps an account.
    const staffId = addPerson(name, place, postId, nth === 60);
    // Numbers 7, 27, 47 and so on get a staff entry only, so even the department of 9 has one
    // person without an account.
    if (nth % 20 === 7) return;
    addAccount({ id: seedId('account', colleagues), name }, place, staffId);
  }

  function addPerson(
    name: string,
    { departmentId, tenantId }: Place,
    postId = '',
    left = false,
  ): string {
    const id = seedId('staff', staff.size);
    const staffNo = `CH${String(staff.size + 1).padStart(5, '0')}`;
    const person = { departmentId, id, left, name, postId, staffNo, tenantId };
    staff.set(id, { ...person, sharedWith: [], version: 1 });
    return id;
  }

  function addAccount(
    { id: userId, name }: Pick<GatewayUser, 'id' | 'name'>,
    { departmentId, tenantId }: Place,
    staffId: null | string,
  ): void {
    accounts.set(userId, { departmentId, name, staffId, tenantId, userId });
  }
}

interface Place {
  departmentId: string;
  postIds: string[];
  tenantId: string;
}
