import AddIcon from '@mui/icons-material/Add';
import { Alert, Button, Stack, Typography } from '@mui/material';
import { memo, useCallback, useState } from 'react';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { phrase } from '../../../../text/words/agreement';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { type Device, PreviewDeviceButtons } from '../../PreviewDeviceButtons';
import type { StructureAction } from '../actions/useFormStructureActions';
import type { BuilderItem } from '../builderItems';
import { FormCard } from './FormCard';
import { FormDataContext } from './QuestionRuleChips';
import { SectionCard } from './SectionCard';
import { useScrollAnchoring } from './useScrollAnchoring';

const DEVICE_WIDTHS: Record<Device, number | string> = { Desktop: '100%', Mobile: 390 };

interface FormStructurePanelProps {
  data: FormBuilderData;
  selected: BuilderItem | null;
  isReadOnly: boolean;
  isBusy: boolean;
  /** Must be a stable function, as the panel is memoised. */
  onAction: (action: StructureAction) => void;
}

/** Shows the whole form as cards, which can be selected, moved, copied and deleted. */
export const FormStructurePanel = memo((props: FormStructurePanelProps) => {
  const { data, selected, isReadOnly, isBusy, onAction } = props;
  const { form, sections } = data;
  const fromForm = phrase('da', usePortalWords().form);
  const [device, setDevice] = useState<Device>('Desktop');
  const [openIds, setOpenIds] = useState<readonly string[]>([]);
  const anchorScroll = useScrollAnchoring(sections);

  const open = useCallback((id: string, isOpen: boolean) => {
    setOpenIds((ids) => [...ids.filter((other) => other !== id), ...(isOpen ? [id] : [])]);
  }, []);

  const handleAction = useCallback(
    (action: StructureAction) => {
      if (action.type === 'move') anchorScroll(action.part);
      onAction(action);
    },
    [anchorScroll, onAction],
  );

  return (
    <FormDataContext value={data}>
      <Stack direction="row" sx={{ alignItems: 'center', mb: 1 }}>
        <Typography component="h2" variant="h6" sx={{ flex: 1 }}>
          Estrutura {fromForm}
        </Typography>
        <PreviewDeviceButtons
          chosen={device}
          onChoose={setDevice}
          nameOf={(name) => `Visualização ${name}`}
        />
      </Stack>
      <Stack
        spacing={1.5}
        sx={{ width: 1, maxWidth: DEVICE_WIDTHS[device], mx: 'auto', transition: 'max-width 0.2s' }}
      >
        <FormCard
          {...{ data, isReadOnly, isBusy }}
          isSelected={selected?.kind === 'form'}
          onAction={onAction}
        />
        {sections.map((section, index) => (
          <SectionCard
            key={section.id}
            formId={form.id}
            section={section}
            position={index + 1}
            isFirst={index === 0}
            isLast={index === sections.length - 1}
            selectedId={
              [section, ...section.questions].some(({ id }) => id === selected?.id) ? selected?.id : undefined
            }
            isOpen={openIds.includes(section.id)}
            isReadOnly={isReadOnly}
            onOpen={open}
            onAction={handleAction}
          />
        ))}
        {sections.length === 0 && (
          <Alert
            severity="info"
            action={
              <Button
                color="inherit"
                size="small"
                startIcon={<AddIcon />}
                disabled={isReadOnly || isBusy}
                onClick={() => onAction({ type: 'addSection' })}
              >
                Seção
              </Button>
            }
          >
            Comece adicionando a primeira seção {fromForm}.
          </Alert>
        )}
      </Stack>
    </FormDataContext>
  );
});
