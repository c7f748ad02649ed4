/**
 * An execution is filled in the name of whoever opened it. What is still under way once somebody else has signed in, or
 * the Portal was changed, ends there: it would be saved in the wrong name, or shown to the wrong person.
 */
import { sessionReplacedError } from '../../../client/session/requestSession';
import { sameEvidenceContext } from '../../../offline/evidence/evidenceRecords';
import type { RunnerDeps } from './runnerDeps';

type Call = (...values: unknown[]) => unknown;

export function inOneName(deps: RunnerDeps): RunnerDeps {
  const { server, stage, evidence } = deps;
  const owner = evidence.evidenceContext();
  const presentOwner = () => (owner && sameEvidenceContext(owner, evidence.evidenceContext()) ? owner : null);
  return {
    ...deps,
    evidence: { ...evidence, evidenceContext: presentOwner },
    server: eachCall(server, (call) => async (...values) => {
      if (!presentOwner()) throw sessionReplacedError();
      const response = await call(...values);
      if (!presentOwner()) throw sessionReplacedError();
      return response;
    }),
    stage: eachCall(
      stage,
      (call) =>
        (...values) =>
          presentOwner() && call(...values),
    ),
  };
}

function eachCall<Calls extends object>(calls: Calls, changed: (call: Call) => Call): Calls {
  return Object.fromEntries(Object.entries(calls).map(([name, call]) => [name, changed(call)])) as Calls;
}
