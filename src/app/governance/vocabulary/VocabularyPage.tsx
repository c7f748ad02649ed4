import { usePortalVocabulary } from '../../core/vocabulary/usePortalWords';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { PageHeader } from '../../core/widgets/PageHeader';
import { VocabularyEditor } from './VocabularyEditor';

/** What a Portal calls things, and what its targets show by default. */
export function VocabularyPage() {
  const { vocabulary, query } = usePortalVocabulary();
  // the words that this device remembers serve to read by; whoever saved them would undo what has changed since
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
