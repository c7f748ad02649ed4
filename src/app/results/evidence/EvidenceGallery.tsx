/*
 * Shows the evidence of an execution in up to four sections: photos, signatures and files by
 * question, then files of the execution itself. A missing permission is handled first, then an
 * execution without evidence; only after that are the groups split by kind. A question with
 * several kinds therefore appears in several sections. Photos go to `PhotoGroups`, while
 * signatures and files share a simpler card layout.
 */
import { Alert, Box, Chip, Paper, Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';
import type { MediaItem } from '../../../form/records/executionRecords';
import { countText } from '../../../text/numbers';
import { phrase } from '../../../text/words/agreement';
import { lowerCase } from '../../../text/words/casing';
import { AttachmentCard } from '../../core/media/AttachmentCard';
import { SignatureThumbnail } from '../../core/media/SignatureThumbnail';
import type { EvidenceGroup } from './evidenceGroups';
import { PhotoGroups, type PhotoGroupsProps } from './PhotoGroups';

/**
 * Includes the props of `PhotoGroups`, because they are passed on as they are, with only `groups`
 * narrowed to those with photos.
 */
interface EvidenceGalleryProps extends PhotoGroupsProps {
  /** The Portal's word for an execution, such as "Visita". */
  execSingular: string;
  /** Files of the execution itself, not of an answer. */
  generalAttachments: readonly MediaItem[];
  /**
   * If false, a warning replaces the whole gallery, including the general attachments.
   */
  canViewMedia: boolean;
}

/** All photos, signatures and files of an execution, each under its question. */
export function EvidenceGallery(props: EvidenceGalleryProps) {
  const { execSingular, groups, generalAttachments, canViewMedia, onPreviewMedia } = props;
  // In lower case because it stands in the middle of a sentence; the text for an empty gallery
  // starts with the phrase and builds it with a capital.
  const thisExecution = phrase('esta', lowerCase(execSingular));
  // Must come before the check for an empty gallery. A report built without the permission has no
  // evidence groups, so the user would otherwise read that nothing was attached.
  if (!canViewMedia) {
    return (
      <Alert severity="warning" data-testid="evidences-permission-warning">
        {`Você não possui a permissão necessária para visualizar fotos e mídias vinculadas a ${thisExecution}.`}
      </Alert>
    );
  }
  // Both lists have to be empty: an execution with only general attachments still gets its
  // gallery.
  if (groups.length === 0 && generalAttachments.length === 0) {
    return (
      <Paper variant="outlined" data-testid="execution-evidence-empty" sx={{ p: 4, textAlign: 'center' }}>
        <Typography sx={{ fontWeight: 600 }}>Nenhuma evidência anexada</Typography>
        {phrase('Esta', lowerCase(execSingular))} não possui fotografias, assinaturas ou arquivos anexados.
      </Paper>
    );
  }

  // Separate lists let each heading disappear when its kind is missing. A question with two photos
  // and one file is in both `photoGroups` and `fileGroups`.
  const photoGroups = groups.filter(({ photos }) => photos.length > 0);
  // The filter doesn't change the element type, so the signature can still be undefined for
  // TypeScript and is tested again when the card is drawn.
  const signatureGroups = groups.filter(({ signature }) => signature);
  const fileGroups = groups.filter(({ files }) => files.length > 0);
  return (
    <Stack spacing={3} data-testid="execution-evidence-gallery">
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap' }}>
        {formatEvidenceCounts(groups, generalAttachments).map((text) => (
          <Chip key={text} size="small" label={text} />
        ))}
      </Stack>
      {photoGroups.length > 0 && (
        <GallerySection title="Fotografias por pergunta">
          <PhotoGroups {...props} groups={photoGroups} />
        </GallerySection>
      )}
      {signatureGroups.length > 0 && (
        <GallerySection title="Assinaturas coletadas">
          <QuestionCards groups={signatureGroups} isPictureFirst>
            {({ signature, question }) =>
              signature && (
                <SignatureThumbnail
                  item={signature}
                  size="gallery"
                  onPreview={() => onPreviewMedia([signature], 0, `${question.titulo} - assinatura`)}
                />
              )
            }
          </QuestionCards>
        </GallerySection>
      )}
      {fileGroups.length > 0 && (
        <GallerySection title="Arquivos por pergunta">
          <QuestionCards groups={fileGroups}>{({ files }) => <FileCards files={files} />}</QuestionCards>
        </GallerySection>
      )}
      {generalAttachments.length > 0 && (
        <GallerySection title={`Anexos ${phrase('da', execSingular)}`} testId="execution-general-attachments">
          <FileCards files={generalAttachments} />
        </GallerySection>
      )}
    </Stack>
  );
}

/** Returns texts such as "3 fotografias em 2 perguntas"; kinds without any are left out. */
function formatEvidenceCounts(
  groups: readonly EvidenceGroup[],
  generalAttachments: readonly MediaItem[],
): string[] {
  // Groups with 2, 1 and 0 photos give "3 fotografias em 2 perguntas", as the group without photos
  // must not count as a question.
  const withPhotos = groups.filter(({ photos }) => photos.length > 0);
  const photos = withPhotos.flatMap((group) => group.photos).length;
  // Counts questions, not photos, and only those with a photo, since a comparison needs both an
  // illustration and a photo.
  const comparable = withPhotos.filter(({ question }) => question.imagem_ilustrativa_caminho).length;
  const signatures = groups.filter(({ signature }) => signature).length;
  // Files of answers and of the execution are added up: 2 and 1 give "3 arquivo(s)".
  const files = groups.flatMap((group) => group.files).length + generalAttachments.length;
  const inQuestions = countText(withPhotos.length, 'pergunta', 'perguntas');
  // An entry whose count is 0 becomes `false`, and the filter at the end removes it. The texts
  // also serve as React keys for the chips, so they must differ from each other.
  return [
    photos > 0 && `${countText(photos, 'fotografia', 'fotografias')} em ${inQuestions}`,
    comparable > 0 && `${comparable} com referência histórica comparável`,
    signatures > 0 && countText(signatures, 'assinatura', 'assinaturas'),
    files > 0 && `${files} arquivo(s)`,
  ].filter((text) => typeof text === 'string');
}

function GallerySection({
  title,
  testId,
  children,
}: {
  title: string;
  testId?: string;
  children: ReactNode;
}) {
  // Several sections are on the page together, so each needs its own id to link it to its heading.
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} data-testid={testId}>
      <Typography id={titleId} component="h3" variant="subtitle1" sx={{ fontWeight: 600, mb: 1 }}>
        {title}
      </Typography>
      {children}
    </section>
  );
}

interface QuestionCardsProps {
  groups: readonly EvidenceGroup[];
  /** Puts a picture above the question's title instead of below it. */
  isPictureFirst?: boolean;
  /**
   * Gets the whole group and returns the card's content, so the same card serves signatures and
   * files.
   */
  children: (group: EvidenceGroup) => ReactNode;
}

/**
 * Cards are keyed by question id, so a question may occur only once in `groups`. A picture is
 * moved up with CSS `order` alone; in the document the title still comes first, which is also the
 * order for screen readers.
 */
function QuestionCards({ groups, isPictureFirst = false, children }: QuestionCardsProps) {
  return (
    <Box sx={{ display: 'grid', gap: 1, gridTemplateColumns: { sm: '1fr 1fr', md: 'repeat(3, 1fr)' } }}>
      {groups.map((group) => (
        <Paper
          key={group.question.id}
          variant="outlined"
          sx={{ display: 'grid', alignContent: 'start', gap: 1, p: 1.5, minWidth: 0 }}
        >
          <div>
            <Typography variant="caption" color="textSecondary">
              {group.questionIndexLabel} · {group.sectionName}
            </Typography>
            <Typography variant="body2" sx={{ fontWeight: 600, overflowWrap: 'anywhere' }}>
              {group.question.titulo}
            </Typography>
          </div>
          <Box sx={{ order: isPictureFirst ? -1 : undefined }}>{children(group)}</Box>
        </Paper>
      ))}
    </Box>
  );
}

/**
 * Used for the files of one question and for those of the execution. It has no text for an empty
 * list, so callers render it only when there are files.
 */
function FileCards({ files }: { files: readonly MediaItem[] }) {
  return (
    <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap' }}>
      {files.map((file) => (
        <AttachmentCard key={file.id} item={file} compact />
      ))}
    </Stack>
  );
}
