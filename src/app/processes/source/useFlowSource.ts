/**
 * What the viewer shows of a form: the process that the address names or in which the form is used. Forms without one,
 * and people who may not look at processes, get the chain of forms that follows from their automation.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { FlowGraph } from '../../../form/records/processRecords';
import { isUuid } from '../../../text/data/identifiers';
import { useAuth } from '../../core/session/authContext';
import { showFailure } from '../../core/widgets/notices/notice';
import { isTransientFailure } from '../../runner/saving/operationErrors';
import { type RevisionBadge, revisionBadge, revisionFlow } from '../graph/revisionFlow';
import { linksFailureText, NO_REVISION_IN_FORCE, processFailureText } from './failureTexts';
import { processLinksQuery, processQuery } from './flowQueries';
import { type LinkedProcess, linkedProcesses } from './processLinks';
import { type Depth, useFormChain } from './useFormChain';

interface FlowRequest {
  open: boolean;
  formId: string;
  /** As the address has them; they count only if they can be ids. */
  processId: string | null;
  revisionId: string | null;
  /** Out of several in which the form is used. */
  chosenProcessId: string | null;
  /** For this form. */
  chosenDepth: Depth | null;
}

export interface FlowSource {
  /** All of it, whatever the depth. */
  graph: FlowGraph | null;
  /** Another one as soon as something else is shown. */
  key: string;
  isProcess: boolean;
  depth: Depth;
  deepestLevel: number;
  title: string | null;
  badge: RevisionBadge | null;
  processes: LinkedProcess[];
  processCount: number;
  hasSeveralProcesses: boolean;
  mustChooseProcess: boolean;
  isLoading: boolean;
  isFetching: boolean;
  failure: FlowFailure | null;
  refresh(): void;
}

interface FlowFailure {
  /** Null where nothing more is known than that it failed. */
  message: string | null;
  isRevisionMissing: boolean;
}

export function useFlowSource(request: FlowRequest): FlowSource {
  const { open, formId, chosenProcessId, chosenDepth } = request;
  const mayView = useAuth().hasPermission('PROCESSOS_VISUALIZAR');
  const namedId = isUuid(request.processId) ? request.processId : null;
  const revisionId = isUuid(request.revisionId) ? request.revisionId : null;

  const isSearched = !namedId && mayView;
  const uses = useQuery({ ...processLinksQuery(formId), enabled: open && isSearched });
  const links = isSearched ? uses.data : undefined;
  const processes = useMemo(() => (links ? linkedProcesses(links) : []), [links]);
  // links that name no process lead to none
  const processCount = processes.length > 0 ? (links?.totais.processos ?? 0) : 0;
  const hasSeveralProcesses = processCount > 1;
  const foundId = chosenProcessId ?? (hasSeveralProcesses ? undefined : processes[0]?.id);
  const processId = namedId ?? (links && foundId) ?? null;

  const process = useQuery({
    ...processQuery(processId ?? '', revisionId, mayView),
    enabled: open && processId !== null,
  });
  const revision = processId ? process.data : undefined;
  const flow = useMemo(() => (revision ? revisionFlow(revision, formId) : null), [revision, formId]);

  const isChain = !namedId && (!mayView || (links !== undefined && processCount === 0));
  const chain = useFormChain(formId, open && isChain, chosenDepth);

  const shown = processId ? [process] : isChain ? chain.queries : [];
  const asked = isSearched ? [uses, ...shown] : shown;
  const failed = asked.find((query) => query.isError && !staysShown(query));
  const failure = failed ? explain(failed.error) : null;
  function explain(error: Error | null): FlowFailure {
    if (failed === uses) return { message: linksFailureText(error), isRevisionMissing: false };
    if (failed !== process) return { message: null, isRevisionMissing: false };
    const message = processFailureText(error, revisionId);
    return { message, isRevisionMissing: message === NO_REVISION_IN_FORCE };
  }

  return {
    graph: processId ? flow : isChain ? chain.graph : null,
    key: processId ? `${processId}:${revisionId ?? ''}` : formId,
    isProcess: processId !== null,
    depth: processId ? 'complete' : chain.depth,
    deepestLevel: chain.deepestLevel,
    title: revision?.processo.nome ? `Processo: ${revision.processo.nome}` : null,
    badge: revision ? revisionBadge(revision) : null,
    processes,
    processCount,
    hasSeveralProcesses,
    mustChooseProcess: hasSeveralProcesses && !processId && !failure,
    isLoading: asked.some(({ isLoading }) => isLoading),
    isFetching: asked.some(({ isFetching }) => isFetching),
    failure,
    refresh() {
      const stale = failed === uses || shown.length === 0 ? [uses] : shown;
      for (const query of stale) void query.refetch().then(tellIfKept);
    },
  };
}

/** A lost line takes away nothing that is already there to be looked at. */
const staysShown = ({ data, error }: UseQueryResult) => data !== undefined && isTransientFailure(error);

/** What can't be shown says so in its place. */
function tellIfKept(query: UseQueryResult): void {
  if (query.isError && staysShown(query)) showFailure(query.error);
}
