import { usePortalVocabulary } from '../../core/vocabulary/usePortalWords';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { PageHeader } from '../../core/widgets/PageHeader';
import { VocabularyEditor } from './VocabularyEditor';

/** Edits the Portal's names for targets, executions and more, and which fields of a target are shown by default. */
export function VocabularyPage() {
  const { vocabulary, query } = usePortalVocabulary();
  // waits for the server's vocabulary: the one cached on this device may be outdated, and saving it would undo newer
  // changes
  const isReady = query.dataUpdatedAt > 0 || !query.isEnabled;
  return (
    <>
      <PageHeader title="Personalização" subtitle="Ajuste como este portal apresenta seus dados." />
      <QueryFailure query={query} sx={{ mb: 2 }} />
      {isReady && <VocabularyEditor vocabulary={vocabulary} />}
      {!isReady && !query.isError && <CenteredLoader message="Carregando personalização..." />}
    </>
  );
}
