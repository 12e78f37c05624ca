/*
 * Drives a call recording through the browser and compares what the page says with what the
 * service holds. The first journey goes the whole way: record, stop, upload, write down, save as a
 * follow-up. The others check that deleting a recording spares the notes, that ten minutes end it
 * without an upload, and that a microphone asked for in vain is switched off again. Since the
 * gateway's books can be read directly, a journey counts the recordings before it starts and
 * compares afterwards. The clock is moved by hand through `time`.
 */
import type { GatewayInstance } from '../gateway/core/types';
import { communicationBook } from '../gateway/services/communications/communication-book';
import { followUpBook } from '../gateway/services/follow-ups';
import { expect, staff, test } from './fixtures';
import { hearSome, recordCall } from './microphone';
import { button, dialog, field } from './questions';

const name = '长沙岳麓生物科技有限公司';
/**
 * Matched from its beginning. Two journeys take this notice as the sign that recording has ended.
 */
const kept = /^录音已留在本机内存，/;

/** The recordings that arrived at the service during the journey */
const received = (gateway: GatewayInstance) =>
  [...gateway.part(communicationBook).communications.values()].filter(
    ({ ownerUserId, revision, source, textRevision }) =>
      source === 'AUDIO_FILE' && ownerUserId === staff.sales.id && revision + textRevision === 2,
  );

test('a call is recorded, written down and becomes a follow-up', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  // What the service already holds is counted first, so the later checks concern what this journey
  // adds.
  const before = received(gateway).length;
  await signIn('sales');
  await recordCall(page, name);
  await hearSome(page);
  await button(page, '停止并保留录音').click();
  await expect(page.getByText(kept)).toBeVisible();
  // Stopping sends nothing. The upload begins with the next button.
  expect(received(gateway)).toHaveLength(before);

  await button(page, '准备音频').click();
  await expect(page.getByText('音频已接收，可以开始转写。')).toBeVisible();
  // Relies on new communications coming last in `values()`. The recording is held here because
  // raising its revision below makes the sum 3, and `received` would then leave it out.
  const [recording] = received(gateway).slice(before);
  // Without a recording the buffer is empty, and the first read below throws.
  const sound = new DataView(recording?.recording?.pieces[0]?.sound().buffer ?? new ArrayBuffer(0));
  // The WAV header holds the channel count at byte 22 and the sample rate at byte 24, low byte
  // first: one channel, 16,000 samples a second.
  expect([sound.getUint16(22, true), sound.getUint32(24, true)]).toEqual([1, 16_000]);
  // A precision of -1 allows a difference of less than 5, so 436 passes and 446 does not.
  expect(pitchOf(sound)).toBeCloseTo(440, -1);

  const start = button(page, '开始／核对原转写');
  const body = { code: 'QUOTA_EXCEEDED', message: '本月转写分钟已用完。' };
  gateway.fail({ body, kind: 'status', method: 'POST', path: /transcription$/, status: 422 });
  // Three clicks have three outcomes: the quota refuses the first, the second brings up the
  // changed revision, and the third queues the job.
  await start.click();
  await expect(page.getByText(/本月转写分钟已用完。/)).toBeVisible();
  // Changed in another window, it is read again before the next try.
  if (recording) recording.revision += 1;
  await start.click();
  await expect(page.getByText('校对版本 2')).toBeVisible();
  await start.click();
  await expect(page.getByText(/^转写已排队/)).toBeVisible();
  // Two steps rather than one of eight seconds: a timer set after the first can still come due in
  // the second.
  await time.pass(4000);
  await time.pass(4000);
  await expect(field(page, '跟进内容')).toHaveValue(/预算大概90万元/);
  await expect(page.getByText(/^转写已排队/)).toBeHidden();
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await button(page, '建立跟进记录').click();
  await expect(page.getByText('跟进记录已建立。')).toBeVisible();
  const written = [...gateway.part(followUpBook).records.values()].at(-1);
  expect(written).toMatchObject({ activityType: 'CALL', visibility: 'OWNER_ONLY' });
});

test('notes of a call stay when its recording is deleted, and are saved without it', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await recordCall(page, name);
  await hearSome(page);
  await button(page, '停止并保留录音').click();
  await button(page, '准备音频').click();
  const notes = '客户要求周五前给出安装方案。';
  await field(page, '跟进内容').fill(notes);
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  // Notes and confirmation are not enough here: with the prepared recording attached, both saving
  // and the kind of follow-up stay locked.
  await expect(button(page, '建立跟进记录')).toBeDisabled();
  await expect(page.getByRole('combobox', { name: '跟进方式' })).toBeDisabled();

  await button(page, '删除沟通').click();
  await dialog(page, '确认操作').getByRole('button', { name: '确认' }).click();
  await expect(page.getByRole('combobox', { name: '跟进方式' })).toBeEnabled();
  await expect(field(page, '跟进内容')).toHaveValue(notes);
  // `check` leaves a ticked box as it is, so this holds whether or not the deletion cleared the
  // confirmation.
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await button(page, '建立跟进记录').click();
  await expect(page.getByText('跟进记录已建立。')).toBeVisible();
  const written = [...gateway.part(followUpBook).records.values()].at(-1);
  expect(written).toMatchObject({ activityType: 'CALL', content: notes });
});

test('a recording ends after ten minutes, and goes nowhere by itself', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  const before = received(gateway).length;
  await signIn('sales');
  await recordCall(page, name);
  await hearSome(page);
  // Nobody presses stop. The moved clock alone must bring up the notice.
  await time.pass(10 * 60 * 1000);
  await expect(page.getByText(kept)).toBeVisible();
  expect(received(gateway)).toHaveLength(before);

  // It is not dropped unasked.
  await page.getByRole('combobox', { name: '跟进方式' }).click();
  await page.getByRole('option', { name: '备注' }).click();
  // Declines the question that names the given step, such as the one beginning with 放弃 and ending
  // in 并离开？. Cancelling must leave the recording in place, which the file name at the end proves
  // after three such questions.
  const keep = (step: string) =>
    dialog(page, new RegExp(`^放弃.*并${step}？`))
      .getByRole('button', { name: '取消' })
      .click();
  await keep('更换跟进方式');
  await field(page, '跟进内容').fill('客户确认下周签约。');
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await button(page, '建立跟进记录').click();
  await keep('建立跟进记录');
  await page.getByRole('link', { exact: true, name: '客户' }).click();
  await keep('离开');
  await expect(page.getByText(/\.wav（尚未上传）$/)).toBeVisible();
});

/** What the page asked the browser for; the answers wait for the journey. */
declare const microphones: { answers: (() => void)[]; tracks: MediaStreamTrack[] };

test('no microphone stays on that nobody records with', async ({ page, signIn }) => {
  // Has to be set before `signIn` loads the page, as an init script runs ahead of the page's own
  // scripts.
  await page.addInitScript(() => {
    const { mediaDevices } = navigator;
    // Bound, because the browser refuses `getUserMedia` when it is called without its object.
    const ask = mediaDevices.getUserMedia.bind(mediaDevices);
    const asked: typeof microphones = { answers: [], tracks: [] };
    Object.assign(globalThis, { microphones: asked });
    // Each request waits until its `resolve` is called from the journey, and then asks the real
    // browser. Tracks are noted when they arrive and stay listed after they stop, so the list
    // tells how many were ever opened.
    mediaDevices.getUserMedia = async (wanted) => {
      await new Promise<void>((resolve) => asked.answers.push(resolve));
      const stream = await ask(wanted);
      asked.tracks.push(...stream.getTracks());
      return stream;
    };
  });
  const on = () =>
    page.evaluate(
      () => microphones.tracks.filter(({ readyState }) => readyState === 'live').length,
    );
  await signIn('sales');
  await recordCall(page, name);
  // Given up while the browser asks, and begun anew
  await button(page, '丢弃录音').click();
  await button(page, '录制沟通音频（最多10分钟）').click();
  // Answers the abandoned request and the new one together, so the stream nobody wants arrives as
  // well.
  await page.evaluate(() => microphones.answers.forEach((answer) => answer()));
  await expect(page.getByText(/^正在本机录音/)).toBeVisible();
  // Both tracks must have arrived before the live ones are counted. Otherwise a count of one could
  // merely mean that the late one is still to come.
  await expect.poll(() => page.evaluate(() => microphones.tracks.length)).toBe(2);
  expect(await on()).toBe(1);

  await page.getByRole('link', { exact: true, name: '客户' }).click();
  await button(page, '确认').click();
  await expect(page.getByRole('heading', { exact: true, name: '客户' })).toBeVisible();
  await expect.poll(on).toBe(0);
});

/** By how long it takes to cross its middle ten times; a busy computer may have missed a piece. */
function pitchOf(file: DataView): number {
  // Skips the 44 bytes of header and reads two bytes a sample: a file of 32,044 bytes gives 16,000
  // samples, or one second.
  const samples = Array.from({ length: (file.byteLength - 44) / 2 }, (_, nth) =>
    file.getInt16(44 + 2 * nth, true),
  );
  // Keeps the positions where the sound climbs from zero or below to above it. The first sample
  // has no predecessor; the 1 in its place keeps it from counting as a climb.
  const rises = samples.flatMap((sample, nth) =>
    sample > 0 && (samples[nth - 1] ?? 1) <= 0 ? [nth] : [],
  );
  // Pairs each climb with the tenth after it. At 440 Hz ten waves take about 364 samples.
  const spans = rises.slice(10).map((end, nth) => end - (rises[nth] ?? 0));
  // The middle value is taken because a gap in the sound distorts just the spans that reach across
  // it.
  const usual = spans.sort((left, right) => left - right)[Math.floor(spans.length / 2)] ?? 0;
  // 160,000 / 364 is about 439.6. With fewer than eleven climbs there is no span, the result is
  // Infinity and the check fails.
  return (10 * 16_000) / usual;
}
