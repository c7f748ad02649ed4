/**
 * Makes requests of an open execution fail, and drops its notices, once another user has signed in or the Portal was
 * changed. Otherwise answers would be saved for the wrong user, or shown to them.
 */
import { createSessionReplacedError } from '../../../client/session/requestSession';
import { sameEvidenceContext } from '../../../offline/evidence/evidenceRecords';
import type { RunnerDeps } from './runnerDeps';

type Call = (...values: unknown[]) => unknown;

export function withSessionCheck(deps: RunnerDeps): RunnerDeps {
  const { server, stage, evidence } = deps;
  const owner = evidence.evidenceContext();
  const currentOwner = () => (owner && sameEvidenceContext(owner, evidence.evidenceContext()) ? owner : null);
  return {
    ...deps,
    evidence: { ...evidence, evidenceContext: currentOwner },
    server: wrapMethods(server, (call) => async (...values) => {
      if (!currentOwner()) throw createSessionReplacedError();
      const response = await call(...values);
      if (!currentOwner()) throw createSessionReplacedError();
      return response;
    }),
    stage: wrapMethods(
      stage,
      (call) =>
        (...values) =>
          currentOwner() && call(...values),
    ),
  };
}

function wrapMethods<Calls extends object>(calls: Calls, wrapCall: (call: Call) => Call): Calls {
  return Object.fromEntries(Object.entries(calls).map(([name, call]) => [name, wrapCall(call)])) as Calls;
}
