import { mayHaveBeenProcessed } from '../../../../client/mayHaveBeenProcessed';
import { editsOf, editsOnto } from '../edits/edits';

/**
 * Saves of one record without a response, because it was lost or is still to come. The server may or may not have
 * stored each of them, so a user who undoes such an edit has something to save.
 */
export class LostSaves<Values extends object> {
  private lost: readonly Partial<Values>[] = [];

  /**
   * Sends a save. `values` must contain at least the edited ones. After its response, earlier saves no longer matter.
   */
  async send<Result>(values: Partial<Values>, save: () => Promise<Result>): Promise<Result> {
    const sent = { ...values };
    const saving = save();
    this.lost = [...this.lost, sent];
    try {
      const result = await saving;
      this.lost = this.lost.slice(this.lost.indexOf(sent) + 1);
      return result;
    } catch (failure) {
      if (!mayHaveBeenProcessed(failure)) this.lost = this.lost.filter((other) => other !== sent);
      throw failure;
    }
  }

  /** Returns the values that the server may not have. `read` is the record as it was loaded. */
  edits(read: Partial<Values>, values: Partial<Values>): Partial<Values> {
    return Object.assign({}, ...this.statesAfter(read).map((state) => editsOf(state, values)));
  }

  /**
   * Merges the values into a record that colleagues may have changed since it was `read`, with one `mergeEdits` for
   * each unconfirmed save.
   */
  onto(now: Values, read: Values, values: Values, layOnto: typeof editsOnto<Values> = editsOnto): Values {
    const steps = [...this.statesAfter(read), values];
    return steps.slice(1).reduce((record, step, index) => layOnto(record, steps[index] as Values, step), now);
  }

  private statesAfter<Read extends Partial<Values>>(read: Read): Read[] {
    return [read, ...this.lost.map((values) => ({ ...read, ...values }))];
  }
}
