/*
 * Drives the commander dock in a real page against a test gateway, and checks which session is on
 * show when answers come late, are lost or fail. Sessions are put straight into the gateway's
 * session book, so a test can change what is stored without the page having asked for it. Faults
 * and held answers are set on the request path before the choice that triggers the request.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { defineComponent, h } from 'vue';

import { staff } from '@gateway/core/people';
import { sessionBook } from '@gateway/services/assistant/session-book';

import { useCommanderWorkspace } from '@/framework/desktop/commander-workspace';
import { tellSignedInAgain } from '@/framework/session/signed-in-again';
import { openPage } from '@/testing/open-page';
import { button, choose, field, text } from '@/testing/questions';

import CrmCommanderDock from '../CrmCommanderDock.vue';

/**
 * Serves twice: as the name by which the picker is found and as the argument that tells choose
 * which field to use.
 */
const label = '选择智能指挥会话';
const picker = field(label);

const Sidebar = defineComponent(
  () => () => h('aside', { style: { height: '640px' } }, h(CrmCommanderDock, { collapsed: false })),
);

/** The dock of a user with two sessions, the second of them the newer one. */
async function openDock() {
  // The workspace is reached from outside any component, so its state can outlive one test.
  // Resetting it before the page opens lets the dock start without an earlier choice.
  useCommanderWorkspace().resetCommanderWorkspace();
  const opened = await openPage(Sidebar, { path: '/sales/leads' });
  const book = opened.gateway.part(sessionBook);
  const [first, second] = ['年初计划', '展会跟进'].map((title) => {
    const draft = { approvalMode: 'AUTO_SAVE_DRAFTS', title, uiContext: {} } as const;
    const stored = book.create(staff.sales, draft);
    // Gives each session an instruction with its own title in it, so the visible text tells which
    // log is on show.
    book.log(stored, 'USER_TURN', { message: `查询 ${title}` });
    return stored.session.sessionId;
  });
  // Waits until the dock has settled on the newer session. The tests start from this state, and
  // going on earlier would race with the first read.
  await expect.element(picker).toHaveTextContent('展会跟进 · 就绪');
  return { ...opened, book, first: first ?? '', second: second ?? '' };
}

test('the session chosen last is on show, whatever answers late or not at all', async () => {
  const { first, gateway, holdAnswer, second } = await openDock();
  await expect.element(text('指令：查询 展会跟进')).toBeVisible();
  const path = (id: string) => new RegExp(`${id}/poll$`);
  // Must be set before the first session is chosen, or its answer could arrive before it can be
  // held back.
  const letThrough = holdAnswer(path(first));
  await choose(label, '年初计划 · 就绪');
  await choose(label, '展会跟进 · 就绪');
  // The first session's answer arrives now, after the second has been chosen again. It must not
  // replace the log on show.
  await letThrough();
  await expect.element(text('指令：查询 展会跟进')).toBeVisible();

  // From here the read of the first session gets no answer at all. The picker has to return to the
  // second session, and the next instruction has to go there too.
  gateway.fail({ kind: 'drop-before', path: path(first) });
  await choose(label, '年初计划 · 就绪');
  await expect.element(text('未能读取智能体会话详情，请稍后重试。')).toBeVisible();
  await expect.element(picker).toHaveTextContent('展会跟进 · 就绪');
  await userEvent.type(field('输入智能指挥指令'), '查询 岳麓');
  await button('执行指令').click();
  await expect.element(text('指令：查询 岳麓')).toBeVisible();
  const { sharedCommanderSessionId } = useCommanderWorkspace();
  // Checks the shared id as well as the text, because a correct display could still hide a wrong
  // target for instructions.
  expect(sharedCommanderSessionId.value).toBe(second);
});

test('choosing the session on show reads it again', async () => {
  const { book, second } = await openDock();
  const stored = await book.find(second, staff.sales);
  // Written to the store behind the page's back. The line can appear only if choosing the session
  // that is already selected reads it again.
  book.log(stored, 'TURN_FAILED', { message: '模型通道中断' });
  await choose(label, '展会跟进 · 就绪');
  await expect.element(text('执行中止：模型通道中断')).toBeVisible();
});

test('what could not be read is read again once the user has signed in again', async () => {
  useCommanderWorkspace().resetCommanderWorkspace();
  const { gateway } = await openPage(Sidebar, { path: '/sales/leads' });
  gateway.fail({ kind: 'status', path: /bootstrap$/, status: 503, times: 9 });
  await expect.element(text('CRM操作与问数助手')).toBeVisible();
  await expect.element(button('重试')).toBeVisible();
  // Has to come before the notice below, since the read that it sets off would otherwise meet the
  // same 503.
  gateway.clearFaults();
  // The retry button is not clicked: the notice alone must bring the dock back.
  tellSignedInAgain();
  await expect.element(text('CRM智能体指挥台')).toBeVisible();
  await expect.element(button('重试')).not.toBeInTheDocument();
});
