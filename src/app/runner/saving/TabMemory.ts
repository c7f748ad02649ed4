/**
 * What was entered and isn't stored yet: answers that could not be saved and, for an execution that is filled online,
 * the closing remark, which travels with the finish. This tab keeps it over a reload, and over a session that ends
 * while somebody writes.
 */
import { serverScopedKey } from '../../../boot/selectedServer';
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import type { RunnerWorld } from '../session/runnerWorld';

export interface UnsentWork {
  observation: string | null;
  drafts: Record<string, AnswerDraft>;
}

const NONE: UnsentWork = { observation: null, drafts: {} };

export class TabMemory {
  private readonly key: string;
  private isOver = false;

  constructor({ executionId, evidence }: Pick<RunnerWorld, 'executionId' | 'evidence'>) {
    // the next person at this browser must not find it
    const person = evidence.evidenceContext()?.user;
    this.key = serverScopedKey(`tovalin-exec-unsent-${executionId}-${person}`);
  }

  recall(): UnsentWork {
    return attempt(() => JSON.parse(sessionStorage.getItem(this.key) ?? 'null')) ?? NONE;
  }

  keep(work: UnsentWork): void {
    if (!this.isOver) attempt(() => sessionStorage.setItem(this.key, JSON.stringify(work)));
  }

  /** The execution is finished or cancelled, or the person has left what could not be saved. */
  forget(): void {
    this.isOver = true;
    attempt(() => sessionStorage.removeItem(this.key));
  }
}

/** A browser that forbids storage still has everything on its screen. */
function attempt<Result>(work: () => Result): Result | null {
  try {
    return work();
  } catch {
    return null;
  }
}
