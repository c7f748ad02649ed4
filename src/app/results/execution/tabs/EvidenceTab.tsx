/*
 * Shows the evidence of an execution in a gallery, or a notice in its place while media that the
 * user may view is missing.
 */
import { Alert } from '@mui/material';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { CenteredLoader } from '../../../core/widgets/loading/CenteredLoader';
import { listExecutionAttachments } from '../../answers/reportContent';
import { EvidenceGallery } from '../../evidence/EvidenceGallery';
import { buildEvidenceGroups } from '../../evidence/evidenceGroups';
import { MediaLoadFailure } from '../../evidence/MediaLoadFailure';
import type { useEvidenceDialogs } from '../../evidence/useEvidenceDialogs';
import type { LoadedResult } from '../useExecutionResult';

interface EvidenceTabProps {
  result: LoadedResult;
  viewers: ReturnType<typeof useEvidenceDialogs>['open'];
}

export function EvidenceTab({ result, viewers }: EvidenceTabProps) {
  const { structure, content, media, mediaQuery, isOffline } = result;
  const { Execution } = usePortalWords();
  // until media is loaded, "no evidence" could be wrong
  if (content.canViewMedia && !media) {
    // Has to be checked first: offline, the media query is disabled, so the loader below could
    // stay until the connection returns.
    if (isOffline) return <Alert severity="info">As evidências são carregadas quando houver conexão.</Alert>;
    // Reached only without any media; if a later reload fails, the gallery keeps showing what was
    // loaded before.
    if (mediaQuery.isError) return <MediaLoadFailure query={mediaQuery} />;
    return <CenteredLoader message="Carregando evidências..." />;
  }
  // Without the permission, `media` stays undefined, so the gallery gets an empty list of
  // attachments, and `canViewMedia` tells it why.
  return (
    <div data-testid="execution-evidences-tab">
      <EvidenceGallery
        executionId={structure.execution.id}
        execSingular={Execution}
        groups={buildEvidenceGroups(content)}
        generalAttachments={listExecutionAttachments(media ?? [])}
        canViewMedia={content.canViewMedia}
        onPreviewMedia={viewers.onPreviewMedia}
        onPreviewIllustration={viewers.onPreviewIllustration}
        onCompare={viewers.onCompareEvidence}
      />
    </div>
  );
}
