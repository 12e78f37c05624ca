let jobs = 0;

/** While the assistant works on the page, the user may type elsewhere: drawers leave them the focus. */
export function isAgentAtWork(): boolean {
  return jobs > 0;
}

export async function whileAgentWorks<T>(job: () => Promise<T>): Promise<T> {
  jobs += 1;
  try {
    return await job();
  } finally {
    jobs -= 1;
  }
}
