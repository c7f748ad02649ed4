/**
 * What was entered and isn't stored yet: answers and signatures that could not be saved and, for an execution that is
 * filled online, the closing remark, which travels with the finish. This tab keeps it over a reload, and over a
 * session that ends while somebody writes.
 */
import { serverScopedKey } from '../../../boot/selectedServer';
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import type { RunnerWorld } from '../opened/runnerWorld';

export interface RememberedAnswers {
  observation: string | null;
  drafts: Record<string, AnswerDraft>;
}

const NONE: RememberedAnswers = { observation: null, drafts: {} };

export class TabMemory {
  private readonly key: string;
  private isOver = false;

  constructor({ executionId, evidence }: Pick<RunnerWorld, 'executionId' | 'evidence'>) {
    // the next person at this browser must not find it
    const person = evidence.evidenceContext()?.user;
    this.key = serverScopedKey(`tovalin-exec-unsent-${executionId}-${person}`);
  }

  recall(): RememberedAnswers {
    return this.read(this.key) ?? NONE;
  }

  keep(work: RememberedAnswers): void {
    this.write(this.key, work);
  }

  /** By question, in base64. */
  recallSignatures(): Record<string, string> {
    return this.read(this.signaturesKey) ?? {};
  }

  keepSignatures(signatures: Record<string, string>): void {
    this.write(this.signaturesKey, signatures);
  }

  /** The execution is finished or cancelled, or the person has left what could not be saved. */
  forget(): void {
    this.isOver = true;
    for (const key of [this.key, this.signaturesKey]) attempt(() => sessionStorage.removeItem(key));
  }

  private get signaturesKey(): string {
    return `${this.key}-signatures`;
  }

  private read<Kept>(key: string): Kept | null {
    return attempt(() => JSON.parse(sessionStorage.getItem(key) ?? 'null'));
  }

  private write(key: string, kept: object): void {
    if (!this.isOver) attempt(() => sessionStorage.setItem(key, JSON.stringify(kept)));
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
