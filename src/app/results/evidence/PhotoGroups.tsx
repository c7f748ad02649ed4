/*
 * Renders evidence groups as a list of cards, one or two columns wide, each with a question's
 * thumbnails and, where there is one, its reference illustration. The photos of all groups are
 * also flattened into a single list for the viewer. A click on a thumbnail travels up as an index
 * within its card and is translated into an index in that flat list before the viewer opens. The
 * illustration has callbacks of its own, for zooming and for comparing. No dialog state is kept
 * here, so the caller must own what the callbacks open.
 */
import CompareIcon from '@mui/icons-material/Compare';
import { Box, Button, Chip, Paper, Stack, Typography } from '@mui/material';
import { countText } from '../../../text/numbers';
import { QuestionIllustration } from '../../core/illustrations/QuestionIllustration';
import { useIsNarrowScreen } from '../../core/layout/useIsNarrowScreen';
import { EvidenceThumbnail } from '../../core/media/EvidenceThumbnail';
import { VirtualList } from '../../core/widgets/lists/VirtualList';
import {
  buildPhotoComparison,
  type EvidenceComparisonTarget,
  type EvidenceGroup,
  listGalleryPhotos,
  type PreviewIllustration,
  type PreviewMedia,
} from './evidenceGroups';

export interface PhotoGroupsProps {
  executionId: string;
  /**
   * A group without photos still gets a card, with a count of 0 and an empty grid; nothing here
   * filters it out.
   */
  groups: readonly EvidenceGroup[];
  onPreviewMedia: PreviewMedia;
  onPreviewIllustration: PreviewIllustration;
  onCompare: (target: EvidenceComparisonTarget) => void;
}

/** Shows the photos of each question. The full-size viewer steps through those of all questions. */
export function PhotoGroups(props: PhotoGroupsProps) {
  const { groups, onPreviewMedia } = props;
  const isNarrow = useIsNarrowScreen();
  // These are copies with a title added, not the objects held by the groups, so photos have to be
  // matched by id and not by reference.
  const allPhotos = listGalleryPhotos(groups);
  return (
    <VirtualList
      label="Fotografias por pergunta"
      rows={groups}
      rowKey={({ question }) => question.id}
      rowHeight={280}
      columns={isNarrow ? 1 : 2}
    >
      {(group) => (
        <PhotoGroup
          {...props}
          group={group}
          onPreview={(photoIndex) => {
            // With groups of 2 and 3 photos, the second photo of the second card arrives as 1 and
            // becomes 3 in the flat list.
            const index = allPhotos.findIndex(({ id }) => id === group.photos[photoIndex]?.id);
            onPreviewMedia(allPhotos, index, `${group.question.titulo} - evidência`);
          }}
        />
      )}
    </VirtualList>
  );
}

interface PhotoGroupProps extends PhotoGroupsProps {
  group: EvidenceGroup;
  /**
   * Takes the position within this group's photos, not within the list of all photos.
   */
  onPreview: (photoIndex: number) => void;
}

/**
 * `onPreview` is taken out here so that the remaining props can be spread into
 * ReferenceIllustration, whose type leaves it out.
 */
function PhotoGroup({ group, onPreview, ...props }: PhotoGroupProps) {
  const { question, photos, questionIndexLabel, sectionName } = group;
  return (
    <Paper variant="outlined" data-testid={`evidence-group-${question.id}`} sx={{ height: 1, p: 2 }}>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'start', mb: 1.5 }}>
        <Chip size="small" variant="outlined" label={questionIndexLabel} />
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography variant="caption" color="textSecondary" component="p" noWrap>
            {sectionName}
          </Typography>
          <Typography component="h4" sx={{ fontWeight: 600, overflowWrap: 'anywhere' }}>
            {question.titulo}
          </Typography>
        </Box>
        <Chip size="small" label={countText(photos.length, 'foto', 'fotos')} />
      </Stack>
      <ReferenceIllustration {...props} group={group} />
      <Box
        sx={{
          display: 'grid',
          gridTemplateColumns: {
            xs: 'repeat(auto-fill, minmax(min(144px, 100%), 1fr))',
            sm: 'repeat(auto-fill, minmax(180px, 1fr))',
          },
          gap: 1,
        }}
      >
        {photos.map((photo, photoIndex) => (
          <EvidenceThumbnail
            key={photo.id}
            item={photo}
            size="gallery"
            label={`${question.titulo} - foto ${photoIndex + 1}`}
            onPreview={() => onPreview(photoIndex)}
          />
        ))}
      </Box>
    </Paper>
  );
}

/** The illustration that showed the worker what to photograph. */
function ReferenceIllustration(props: Omit<PhotoGroupProps, 'onPreview'>) {
  const { executionId, group, onPreviewIllustration, onCompare } = props;
  const { question } = group;
  // Null when the question has no illustration or the group has no photos, so a group with only a
  // signature shows no illustration either. The same object later serves as the target for
  // `onCompare`, starting at photo 0.
  const comparison = buildPhotoComparison(group, group.questionIndexLabel);
  if (!comparison) return null;
  return (
    <Stack
      direction={{ xs: 'column', sm: 'row' }}
      spacing={1.5}
      sx={{ mb: 1.5, p: 1.5, borderRadius: 1, bgcolor: 'grey.100' }}
    >
      <QuestionIllustration
        variant="thumbnail"
        size="gallery"
        executionId={executionId}
        questionId={question.id}
        questionTitle={question.titulo}
        illustrationPath={comparison.illustrationPath}
        onZoom={(url) => onPreviewIllustration(question.id, question.titulo, url)}
      />
      <Box>
        <Typography variant="subtitle2" component="h5">
          Ilustração de referência
        </Typography>
        <Typography variant="body2" color="textSecondary">
          Referência histórica preservada da execução. Clique na imagem para ampliar.
        </Typography>
        <Button size="small" startIcon={<CompareIcon />} onClick={() => onCompare(comparison)}>
          Comparar lado a lado
        </Button>
      </Box>
    </Stack>
  );
}
