import { mayHaveBeenProcessed } from '../../../../client/mayHaveBeenProcessed';
import { editsOf, editsOnto } from '../edits/edits';

/**
 * The saves of one record whose response nobody has heard, also those still under way. Until one comes, the record may be
 * as it was read, or as any of these saves would have left it. So whoever takes back what they had changed has something
 * to save.
 */
export class LostSaves<Values extends object> {
  private lost: readonly Partial<Values>[] = [];

  /**
   * Sends a save of `values`; those that were edited will do. The first response says how the record is, whatever was sent
   * before.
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

  /** Those of the values that the server may not have. `read` is the record as it was read. */
  edits(read: Partial<Values>, values: Partial<Values>): Partial<Values> {
    return Object.assign({}, ...this.statesAfter(read).map((state) => editsOf(state, values)));
  }

  /** What is to be saved of a record that colleagues may have changed since it was `read`: `editsOnto`, step by step. */
  onto(now: Values, read: Values, values: Values, layOnto: typeof editsOnto<Values> = editsOnto): Values {
    const steps = [...this.statesAfter(read), values];
    return steps.slice(1).reduce((record, step, index) => layOnto(record, steps[index] as Values, step), now);
  }

  private statesAfter<Read extends Partial<Values>>(read: Read): Read[] {
    return [read, ...this.lost.map((values) => ({ ...read, ...values }))];
  }
}
