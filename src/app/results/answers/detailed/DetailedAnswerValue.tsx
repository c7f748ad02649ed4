/*
 * Renders an answer in the shape of its form control, chosen by the question's kind. Choices,
 * ratings and media have renderers of their own, and everything else becomes text in a box. The
 * text renderer is also the fallback for choices that can't be shown among the form's options.
 * Missing answers get the same wording throughout, either in a muted box or as plain italic text.
 */
import { Chip, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { chosenOptionIds, isOptionChosen } from '../../../../form/answers';
import { formatRating, optionLabelWithPoints, yesNoLabel } from '../../../../form/answerTexts';
import { answerKindOf, answerValueFieldOf, isMediaType } from '../../../../form/questionTypes';
import type { MediaType } from '../../../../form/records/uploadRecords';
import { notaInputRules } from '../../../../form/scores/ratings';
import { countText } from '../../../../text/numbers';
import { AttachmentCard } from '../../../core/media/AttachmentCard';
import { SignatureThumbnail } from '../../../core/media/SignatureThumbnail';
import { listActiveOptions } from '../../../runner/question/answers/choices/listActiveOptions';
import { ratingScaleCaption } from '../../../runner/question/answers/numbers/ratingTexts';
import type { PreviewMedia } from '../../evidence/evidenceGroups';
import { describeHiddenAnswer, formatQuestionAnswer, isAnswered } from '../answeredQuestions';
import { ReadOnlyStars } from '../ReadOnlyStars';
import type { QuestionReport } from '../reportContent';
import { AnswerValueBox } from './AnswerValueBox';
import { ReadOnlyChoices } from './ReadOnlyChoices';

interface DetailedAnswerValueProps {
  report: QuestionReport;
  /** Whether options show their points. */
  showScore: boolean;
  onPreviewMedia: PreviewMedia;
}

const UNANSWERED = 'Não respondida';

/** Shows the answer as the form did: among all options, as stars, or in a text box. */
export function DetailedAnswerValue(props: DetailedAnswerValueProps) {
  const { report } = props;
  const { question } = report;
  // For an unknown question type the kind is null, which lands in the default case. There
  // `formatQuestionAnswer` gives "Respondida" if the answer has content.
  switch (answerKindOf(question)) {
    case 'media':
      return <MediaAnswer {...props} />;
    case 'choice':
      return <ChoiceAnswer {...props} />;
    case 'rating':
      return <RatingAnswer {...report} />;
    default:
      return <TextAnswer {...report} />;
  }
}

function TextAnswer(report: QuestionReport) {
  // No texts join to an empty string, which both mutes the box and selects the unanswered wording.
  const text = formatQuestionAnswer(report).join(', ');
  return <AnswerValueBox muted={!text}>{text || UNANSWERED}</AnswerValueBox>;
}

function RatingAnswer({ question, answer }: QuestionReport) {
  const { mode, max } = notaInputRules(question);
  const value = answer?.valor_numero;
  // Only null and undefined mean unanswered; a rating of 0 is formatted like other values.
  const text = value == null ? UNANSWERED : formatRating(question, value);
  // Without a value the stars are still drawn, all as outlines, to show the scale. A value of 3.6
  // fills four stars, but its text comes from the unrounded number. The scale's caption appears in
  // both modes.
  return (
    <div>
      {mode === 'ESTRELAS' ? (
        <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
          <ReadOnlyStars count={Math.round(value ?? 0)} max={max} />
          {value == null ? <UnansweredText /> : text}
        </Stack>
      ) : (
        <AnswerValueBox muted={value == null}>{text}</AnswerValueBox>
      )}
      <Typography variant="caption" color="textSecondary">
        {ratingScaleCaption(question)}
      </Typography>
    </div>
  );
}

/**
 * Brings yes/no questions and option lists into one form (key, label, chosen or not), so that
 * `ReadOnlyChoices` can draw both.
 */
function ChoiceAnswer({ report, showScore }: DetailedAnswerValueProps) {
  const { question, answer } = report;
  // The field that stores the answer decides the layout: `valor_booleano` gives the two yes/no
  // choices, `opcao_ids` allows several chosen options, and other fields mean a single choice.
  const field = answerValueFieldOf(question);
  // The label helpers get a copy in which `pontua` is off unless scores are shown. The report's
  // own question must stay unchanged, as other code reads its `pontua` for scores and filters.
  const labelled = { ...question, pontua: question.pontua && showScore };
  const chosen = answer ? chosenOptionIds(question, answer) : [];
  // The strict comparison keeps "no" apart from "no answer": `false` marks the second choice,
  // while null or undefined marks neither.
  const choices =
    field === 'valor_booleano'
      ? [true, false].map((value) => ({
          key: String(value),
          label: yesNoLabel(labelled, value, null),
          isChosen: answer?.valor_booleano === value,
        }))
      : listActiveOptions(question).map((option) => ({
          key: option.id,
          label: optionLabelWithPoints(labelled, option, null),
          isChosen: isOptionChosen(option, chosen),
        }));
  // With no active options there is nothing to choose among, so the text box shows the stored
  // answer or says that there is none.
  if (choices.length === 0) return <TextAnswer {...report} />;
  // the chosen option may have been removed from the form: then the answer is shown as text
  const isOptionRemoved =
    formatQuestionAnswer(report).length > 0 && !choices.some((choice) => choice.isChosen);
  // When an answer exists but none of the choices is marked, its text follows the choices. An
  // unanswered yes/no question gets the plain notice instead, since two unmarked choices alone
  // would not say so.
  return (
    <Stack spacing={1}>
      <ReadOnlyChoices choices={choices} isMultiple={field === 'opcao_ids'} />
      {isOptionRemoved && <TextAnswer {...report} />}
      {field === 'valor_booleano' && answer?.valor_booleano == null && <UnansweredText />}
    </Stack>
  );
}

function MediaAnswer({ report, onPreviewMedia }: DetailedAnswerValueProps) {
  const { question, photos, signature, files } = report;
  // `isAnswered` is also true for media that may exist but isn't available, so such questions go
  // on to the description at the end.
  if (!isAnswered(report)) return <UnansweredText />;
  // All three entries are built, but only the one for the question's type is rendered. An entry is
  // falsy when its media is absent. Photos get just a count, whose text points to the pictures
  // below.
  const shown: Record<MediaType, ReactNode> = {
    FOTO: photos.length > 0 && (
      <Chip
        size="small"
        label={countText(photos.length, 'foto anexada abaixo', 'fotos anexadas abaixo')}
        sx={{ alignSelf: 'start' }}
      />
    ),
    ASSINATURA: signature && (
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        <SignatureThumbnail
          item={signature}
          onPreview={() => onPreviewMedia([signature], 0, `${question.titulo} - assinatura`)}
        />
        <Chip size="small" label="Assinatura coletada" />
      </Stack>
    ),
    ARQUIVO: files.length > 0 && (
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap' }}>
        {files.map((file) => (
          <AttachmentCard key={file.id} item={file} compact />
        ))}
      </Stack>
    ),
  };
  const type = question.tipo_pergunta_codigo;
  // A falsy entry falls through to the description. A signature question whose signature is absent
  // reads "Assinatura registrada" while media is loading, and gains "(mídia restrita ou
  // indisponível)" afterwards.
  return (isMediaType(type) && shown[type]) || describeHiddenAnswer(report);
}

/**
 * The notice without a box, for places where stars, choices or media stand instead of a text
 * field.
 */
function UnansweredText() {
  return (
    <Typography color="textSecondary" sx={{ fontStyle: 'italic' }}>
      {UNANSWERED}
    </Typography>
  );
}
