import { onMounted, onUnmounted } from 'vue';

const jobs = new Set<() => void>();

/** Does something once the user of the open page has signed in again, and the page goes on. */
export function onSignedInAgain(job: () => void): void {
  onMounted(() => jobs.add(job));
  onUnmounted(() => jobs.delete(job));
}

/** The same for the next time alone, wherever it is called. */
export function onceSignedInAgain(job: () => void): void {
  jobs.add(function once() {
    jobs.delete(once);
    job();
  });
}

export function tellSignedInAgain(): void {
  for (const job of [...jobs]) job();
}
