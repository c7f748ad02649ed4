/*
 * Adapts one question of a trial filling to the card and inputs that the runner uses. The answer,
 * signature and issue come in as props, and changes go out through the handlers, so the answers
 * themselves are not held here. One set of props feeds both the card and its inputs, which keeps
 * the two in agreement. The illustration is loaded separately and remembers which image address
 * failed.
 */
import { memo, useState } from 'react';
import { apiPath } from '../../../client/apiPath';
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/records/formRecords';
import { decideIllustrationDisplay } from '../../core/illustrations/illustrationDisplay';
import { useBlobObjectUrl } from '../../core/media/useBlobObjectUrl';
import { useProtectedImage } from '../../core/media/useProtectedImage';
import { QuestionInputs } from '../../runner/question/QuestionInputs';
import { RunnerQuestionCard } from '../../runner/question/RunnerQuestionCard';
import { QuestionPicture } from '../../runner/question/RunnerQuestionIllustration';
import type { CardHandlers } from '../../runner/screen/page/useQuestionCardHandlers';

interface PreviewQuestionProps {
  formId: string;
  question: FormQuestion;
  /**
   * Undefined until something has been entered. The inputs then get an empty draft made for the
   * question, while `answerStored` stays false.
   */
  draft: AnswerDraft | undefined;
  signature: File | undefined;
  required: boolean;
  issue: RunnerValidationIssue | undefined;
  handlers: CardHandlers;
}

/** Shows a question as the worker sees it, with additional details for the form's author. */
export const PreviewQuestion = memo(function PreviewQuestion(props: PreviewQuestionProps) {
  // `memo` compares props by identity, so the handlers, the draft and the issue must keep their
  // references for an unchanged card to skip rendering.
  const { formId, question, draft, signature, required, issue, handlers } = props;
  // The signature is a file in memory and needs an object URL before it can be shown as an image.
  const signatureUrl = useBlobObjectUrl(signature);
  // Photos and files are empty here because those added in the preview are held in the draft.
  const card = {
    ...handlers,
    question,
    isTrial: true,
    required,
    pending: issue,
    photos: [],
    files: [],
    signatureMedia: signature && {
      id: question.id,
      tipo: 'ASSINATURA' as const,
      nome_arquivo: signature.name,
      tamanho_bytes: signature.size,
      _local_custody: true,
      _local_preview_url: signatureUrl,
    },
    answerStored: draft !== undefined,
    disabled: false,
  };
  return (
    // differs from the id of the card inside, by which the page scrolls to a question
    <div id={`preview-question-${question.id}`}>
      <RunnerQuestionCard
        {...card}
        illustration={<PreviewIllustration formId={formId} question={question} />}
      >
        <QuestionInputs {...card} draft={draft ?? emptyAnswerDraft(question)} />
      </RunnerQuestionCard>
    </div>
  );
});

function PreviewIllustration({ formId, question }: Pick<PreviewQuestionProps, 'formId' | 'question'>) {
  const path = apiPath`/formularios/${formId}/perguntas/${question.id}/imagem-ilustrativa`;
  const { imageUrl, isLoading, isError } = useProtectedImage(path);
  // Keeps the failed address rather than a flag, so that an image with a new address is tried
  // again without any reset.
  const [brokenUrl, setBrokenUrl] = useState<string>();
  const decision = decideIllustrationDisplay({
    hasReference: true,
    isOffline: false,
    localMissing: false,
    remoteUrl: imageUrl,
    remoteError: isError,
    imageLoadFailed: imageUrl !== undefined && imageUrl === brokenUrl,
  });
  return (
    <QuestionPicture
      {...{ decision, isLoading }}
      title={`Imagem ilustrativa: ${question.titulo}`}
      onBroken={() => setBrokenUrl(imageUrl)}
    />
  );
}
