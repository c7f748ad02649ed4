import { mayRequestHaveSucceeded } from '../../../../client/mayRequestHaveSucceeded';
import { findEdits, mergeEdits } from '../edits/edits';

/**
 * Saves of one record whose response was lost or is still to come. The server may have stored them or not, so undoing
 * such an edit is a change that must be saved, too.
 */
export class UnconfirmedSaves<Values extends object> {
  private unconfirmed: readonly Partial<Values>[] = [];

  /**
   * Sends a save. `values` must contain at least the edited ones. After a response, earlier unconfirmed saves no longer
   * matter.
   */
  async sendSaveRequest<Result>(values: Partial<Values>, save: () => Promise<Result>): Promise<Result> {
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
