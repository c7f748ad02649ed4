/*
 * Shows a target's registration data in a collapsible panel. The fields are first turned into
 * pairs of label and text, with the address condensed into a single line, and `DescriptionList`
 * then lays them out.
 */
import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { Accordion, AccordionDetails, AccordionSummary, Chip, Stack, Typography } from '@mui/material';
import type { ExecutionRecord } from '../../form/records/executionRecords';
import { joinOrDash, textOrDash } from '../../text/cells';
import { phrase } from '../../text/words/agreement';
import { DescriptionList } from './DescriptionList';

/**
 * Picks the fields by their prefix, so a new `alvo_cadastro_` field of the record becomes part of
 * this type by itself, but is shown only once it is listed below.
 */
type Registration = Pick<ExecutionRecord, Extract<keyof ExecutionRecord, `alvo_cadastro_${string}`>>;

interface TargetRegistrationPanelProps {
  target: Registration;
  /** The Portal's word for a target, such as "Loja". */
  targetSingular: string;
  /**
   * Read only when the panel first mounts; after that the accordion keeps its own state, and
   * changing this prop has no effect.
   */
  initialExpanded?: boolean;
}

/** Shows the target's registration data, which comes with the execution. */
export function TargetRegistrationPanel(props: TargetRegistrationPanelProps) {
  const { target, targetSingular, initialExpanded = false } = props;
  return (
    // wrapped, as MUI rounds all corners only of an accordion without siblings
    <div data-testid="target-registration-data">
      <Accordion variant="outlined" defaultExpanded={initialExpanded}>
        <AccordionSummary expandIcon={<ExpandMoreIcon />}>
          <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
            <Typography component="span" sx={{ fontWeight: 600 }}>
              Dados {phrase('da', targetSingular)}
            </Typography>
            <Chip size="small" label="Cadastro atual" />
          </Stack>
        </AccordionSummary>
        <AccordionDetails>
          <DescriptionList
            facts={listTargetRegistrationFields(target)}
            columns={{ sm: 'repeat(2, minmax(0, 1fr))', md: 'repeat(3, minmax(0, 1fr))' }}
          />
        </AccordionDetails>
      </Accordion>
    </div>
  );
}

function listTargetRegistrationFields(target: Registration): [name: string, text: string][] {
  const contact = [target.alvo_cadastro_contato_nome, target.alvo_cadastro_contato_telefone];
  const position = [target.alvo_cadastro_latitude, target.alvo_cadastro_longitude];
  // The order here is the order on screen. Only an explicit `false` counts as "Inativo"; a missing
  // status is shown as "Ativo".
  return [
    ['Documento', textOrDash(target.alvo_cadastro_cpf_cnpj)],
    ['Endereço', formatAddress(target)],
    ['Contato', joinOrDash(contact, ', ')],
    ['Geolocalização', joinOrDash(position, ' / ')],
    ['Situação atual', target.alvo_cadastro_ativo === false ? 'Inativo' : 'Ativo'],
  ];
}

/** For example "Rua das Flores, 12 · Fundos · Centro, Recife, PE · 50000-000". */
function formatAddress(target: Registration): string {
  const street = [target.alvo_cadastro_endereco, target.alvo_cadastro_numero];
  const place = [target.alvo_cadastro_bairro, target.alvo_cadastro_cidade, target.alvo_cadastro_estado];
  const parts = [
    joinOrDash(street, ', '),
    target.alvo_cadastro_complemento,
    joinOrDash(place, ', '),
    target.alvo_cadastro_cep,
  ];
  // A street or place that came out as a dash is removed first, or the dash would stand between
  // the remaining parts.
  return joinOrDash(
    parts.filter((part) => part !== '—'),
    ' · ',
  );
}
