/*
 * Supplies the mobile list of follow-up subjects: filters become a request, subjects become cards,
 * and the chosen filters become a line of text. The shared record list drives the paging and calls
 * fetch, which also keeps the first page aside. Callers get that page beside the list, so a link
 * can be resolved without another request when its record is already there.
 */
import { shallowRef } from 'vue';

import { pageFollowUpSubjectsApi } from '@/api/sales/follow-up-operations';
import type {
  FollowUpSubject,
  FollowUpSubjectQuery,
  FollowUpSubjectType,
} from '@/api/sales/follow-up-operations';
import type { SalesDirectory } from '@/records/sales';
import type { RecordCard } from '@/records/mobile/list/record-card';
import type { PageTools } from '@/records/use-page-tools';
import { useRecordList } from '@/records/mobile/list';

import {
  FOLLOW_UP_SUBJECT_SEGMENTS,
  followUpSubjectKey,
  followUpSubjectLabel,
} from '../follow-up-subjects';

export interface FollowUpSubjectFilters {
  /** The list has none. */
  dataScope?: undefined;
  type: '' | FollowUpSubjectType;
  writable: '' | 'READ' | 'WRITE';
}

const FOLLOW_UP_WRITE_FILTERS = [
  { label: '可记录', value: 'WRITE' },
  { label: '只读', value: 'READ' },
] as const;

/** The type has its own control above the list. */
const CONDITIONS = [
  { key: 'writable', label: '记录权限', options: FOLLOW_UP_WRITE_FILTERS },
] as const;

function followUpSubjectQuery(
  { type, writable }: FollowUpSubjectFilters,
  keyword: string,
): FollowUpSubjectQuery {
  // An empty writable adds no canWrite at all, since spreading '' yields no properties. 'READ'
  // sends canWrite: false and so asks for read-only records, which is not the same as no
  // condition.
  return {
    keyword,
    subjectType: type,
    ...(writable && { canWrite: writable === 'WRITE' }),
  };
}

export function followUpSubjectCard({ canWrite, name, subjectType }: FollowUpSubject): RecordCard {
  return {
    fields: [{ label: '对象类型', value: followUpSubjectLabel(subjectType) }],
    tags: canWrite ? [] : [{ label: '只读' }],
    title: name?.trim() || '名称暂不可用',
  };
}

/** The records that the user may read follow-ups of. */
export function useSubjectCards(options: { directory: SalesDirectory; page: PageTools }) {
  /** The latest first page; a link looks here before it asks. */
  const firstPage = shallowRef<readonly FollowUpSubject[]>();

  const list = useRecordList<FollowUpSubject, FollowUpSubjectFilters>({
    ...options,
    conditions: CONDITIONS,
    defaults: () => ({ type: '', writable: '' }),
    async fetch({ filters, keyword }, page, size, config) {
      const answer = await pageFollowUpSubjectsApi(
        followUpSubjectQuery(filters, keyword),
        page,
        size,
        config,
      );
      // An answer without an array of items counts as an empty page, so the lookup of a link can
      // rely on a list.
      const items = Array.isArray(answer.items) ? answer.items : [];
      // Later pages leave it untouched, so loading more does not set off what watches it.
      if (page === 1) firstPage.value = items;
      return { ...answer, items };
    },
    itemKey: followUpSubjectKey,
    memoryKey: 'SalesFollowUps',
    unfiltered: '',
  });

  return {
    firstPage,
    list: {
      ...list,
      summary(filters: FollowUpSubjectFilters) {
        // An empty type matches no segment, even one whose own value is empty, so the label stays
        // '' and the type part is left out. With neither part the fallback text stands.
        const { label = '' } =
          FOLLOW_UP_SUBJECT_SEGMENTS.find(({ value }) => value && value === filters.type) ?? {};
        const type = label && `类型：${label}`;
        return [type, list.summary(filters)].filter(Boolean).join(' · ') || '全部跟进对象';
      },
    },
  };
}
