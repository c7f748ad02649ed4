import { mayRequestHaveSucceeded } from '../../../../client/mayRequestHaveSucceeded';
import { findEdits, mergeEdits } from '../edits/edits';

/**
 * Saves of one record without a response, because it was lost or is still to come. The server may or may not have
 * stored each of them, so a user who undoes such an edit has something to save.
 */
export class UnconfirmedSaves<Values extends object> {
  private unconfirmed: readonly Partial<Values>[] = [];

  /**
   * Sends a save. `values` must contain at least the edited ones. A response makes earlier unconfirmed saves
   * irrelevant.
   */
  async send<Result>(values: Partial<Values>, save: () => Promise<Result>): Promise<Result> {
    const sent = { ...values };
    const saving = save();
    this.unconfirmed = [...this.unconfirmed, sent];
    try {
      const result = await saving;
      this.unconfirmed = this.unconfirmed.slice(this.unconfirmed.indexOf(sent) + 1);
      return result;
    } catch (failure) {
      if (!mayRequestHaveSucceeded(failure))
        this.unconfirmed = this.unconfirmed.filter((other) => other !== sent);
      throw failure;
    }
  }

  /** Returns the values that the server may not have. `read` is the record as it was loaded. */
  findUnsavedEdits(read: Partial<Values>, values: Partial<Values>): Partial<Values> {
    return Object.assign(
      {},
      ...this.listPossibleServerVersions(read).map((state) => findEdits(state, values)),
    );
  }

  /**
   * Merges the user's values into the current record, which colleagues may have changed since `read`. Each unconfirmed
   * save is merged separately.
   */
  mergeOnto(
    now: Values,
    read: Values,
    values: Values,
    merge: typeof mergeEdits<Values> = mergeEdits,
  ): Values {
    const steps = [...this.listPossibleServerVersions(read), values];
    return steps.slice(1).reduce((record, step, index) => merge(record, steps[index] as Values, step), now);
  }

  private listPossibleServerVersions<Read extends Partial<Values>>(read: Read): Read[] {
    return [read, ...this.unconfirmed.map((values) => ({ ...read, ...values }))];
  }
}
