import { IllustrationBesidePhoto } from './IllustrationBesidePhoto';
import { IllustrationCard } from './IllustrationCard';
import { IllustrationThumbnail, type IllustrationThumbnailSize } from './IllustrationThumbnail';
import { useQuestionIllustration } from './useQuestionIllustration';

interface QuestionIllustrationProps {
  executionId: string;
  questionId: string;
  questionTitle: string;
  illustrationPath?: string | null;
  variant?: 'card' | 'thumbnail' | 'comparison';
  /** Only for the variant `thumbnail`. */
  size?: IllustrationThumbnailSize;
  /** Gets the URL of the displayed image, which may be a local `blob:` URL. */
  onZoom?: (url: string) => void;
  showComparisonAction?: boolean;
  onOpenComparison?: () => void;
}

/** Shows the illustration that told the worker what to photograph, beside the answer. */
export function QuestionIllustration(props: QuestionIllustrationProps) {
  const { executionId, questionId, questionTitle, illustrationPath, onZoom } = props;
  const { variant = 'card', size = 'compact', showComparisonAction = false, onOpenComparison } = props;
  const illustration = useQuestionIllustration(executionId, questionId, illustrationPath);
  if (!illustrationPath) return null;
  const shown = { ...illustration, questionTitle, onZoom };
  if (variant === 'thumbnail') return <IllustrationThumbnail {...shown} size={size} />;
  if (variant === 'comparison') return <IllustrationBesidePhoto {...shown} />;
  return (
    <IllustrationCard
      {...shown}
      questionId={questionId}
      onOpenComparison={showComparisonAction ? onOpenComparison : undefined}
    />
  );
}
