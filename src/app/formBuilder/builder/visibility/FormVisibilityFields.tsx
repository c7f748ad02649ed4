/*
 * Shows the three visibility types as radio buttons and, below them, the section that belongs to
 * the selected one: a note for everybody, a checklist of teams or a checklist of users. It keeps
 * no state of its own. Each control reports just the field that it changes through `onChange`, and
 * the owner merges that into the whole choice. Both checklists share one frame with a note, a
 * title, a count and the error.
 */
import { Alert, Chip, FormControlLabel, FormLabel, Radio, RadioGroup, Stack } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import type { TeamRecord } from '../../../../client/records/people/team';
import {
  type VisibilityType,
  type VisibilityUserOption,
  visibilityType,
} from '../../../../form/authoring/records';
import { parse } from '../../../../text/data/schema';
import { countText } from '../../../../text/numbers';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { listTeamsInTreeOrder } from '../../../people/shared/teamTree';
import { Checklist } from './Checklist';
import { UserChecklist } from './UserChecklist';
import type { VisibilityChoice } from './visibilityChoice';

/**
 * The `Record` type makes a missing label a compile error when a visibility type is added. The
 * order of the entries is the order of the radio buttons.
 */
const VISIBILITY_LABELS: Record<VisibilityType, string> = {
  TODOS: 'Todos',
  ESTRUTURAS_ESPECIFICAS: 'Estruturas específicas',
  USUARIOS_ESPECIFICOS: 'Usuários específicos',
};

interface FormVisibilityFieldsProps {
  words: PortalWords;
  choice: VisibilityChoice;
  /**
   * Already loaded, unlike `people`.
   */
  teams: TeamRecord[];
  /**
   * The whole query and not its data, so that loading or a failure shows inside the users' section
   * and leaves the other types usable.
   */
  people: UseQueryResult<VisibilityUserOption[]>;
  /**
   * Empty if there is nothing to show. It goes to whichever checklist is visible, which fits
   * because validation checks only the list of the selected type.
   */
  error: string;
  onChange: (changed: Partial<VisibilityChoice>) => void;
}

export function FormVisibilityFields({
  words,
  choice,
  teams,
  people,
  error,
  onChange,
}: FormVisibilityFieldsProps) {
  const { form, executions } = words;
  const { visibilidade_tipo, equipe_ids, usuario_ids } = choice;
  // The choice holds the type as a plain string. The sections below compare the parsed value with
  // the three known codes, so a value that equals none of them shows no section.
  const type = parse(visibilityType, visibilidade_tipo);
  const thisForm = phrase('A', form);
  return (
    <>
      <div>
        <FormLabel id="quem-executa">
          Defina quem poderá ser executor {phrase('de novas', executions)} {phrase('desta', form)}:
        </FormLabel>
        <RadioGroup
          aria-labelledby="quem-executa"
          value={type}
          onChange={(_event, chosen) => onChange({ visibilidade_tipo: chosen })}
        >
          {Object.entries(VISIBILITY_LABELS).map(([code, text]) => (
            <FormControlLabel key={code} value={code} label={text} control={<Radio />} />
          ))}
        </RadioGroup>
      </div>
      {type === 'TODOS' && (
        <Alert severity="info">
          {thisForm} estará disponível para execução por todos os usuários operacionais do Portal que atendam
          às regras de escopo, {words.target} e permissões.
        </Alert>
      )}
      {type === 'ESTRUTURAS_ESPECIFICAS' && (
        <ChecklistSection
          name="equipe_ids"
          info="O nó selecionado inclui a própria estrutura e seus ancestrais ativos na hierarquia operacional."
          title="ESTRUTURAS OPERACIONAIS"
          count={countText(equipe_ids.length, 'selecionada', 'selecionadas')}
          isEmpty={equipe_ids.length === 0}
          error={error}
        >
          <Checklist
            label="Estruturas operacionais"
            rows={listTeamsInTreeOrder(teams)}
            rowKey={({ team }) => team.id}
            level={({ level }) => level}
            chosen={equipe_ids}
            onChange={(chosen) => onChange({ equipe_ids: chosen })}
            emptyText="Nenhuma estrutura cadastrada no Portal."
          >
            {({ team, level }) => (level === 0 ? <strong>{team.nome}</strong> : team.nome)}
          </Checklist>
        </ChecklistSection>
      )}
      {type === 'USUARIOS_ESPECIFICOS' && (
        <ChecklistSection
          name="usuario_ids"
          info={`${thisForm} estará ${inflect('liberada', form)} exclusivamente para os usuários operacionais selecionados abaixo.`}
          title="USUÁRIOS DO PORTAL"
          count={countText(usuario_ids.length, 'selecionado', 'selecionados')}
          isEmpty={usuario_ids.length === 0}
          error={error}
        >
          <QueryContent query={people} loadingText="Carregando usuários...">
            {(offered) => (
              <UserChecklist
                people={offered}
                chosen={usuario_ids}
                onChange={(chosen) => onChange({ usuario_ids: chosen })}
              />
            )}
          </QueryContent>
        </ChecklistSection>
      )}
    </>
  );
}

interface ChecklistSectionProps {
  /**
   * Must equal the `field` that `validateFormVisibility` returns for this list, as it marks the
   * section that an error refers to.
   */
  name: keyof VisibilityChoice;
  info: string;
  title: string;
  /**
   * Counts the whole selection, including users whom the search currently hides.
   */
  count: string;
  /**
   * Only selects the colour of the count. Whether an empty list is an error is decided by the
   * owner, who passes `error` after a save was tried.
   */
  isEmpty: boolean;
  error: string;
  children: ReactNode;
}

/**
 * Frames one checklist. The note stays outside the marked element, while the title, the count, the
 * error and the list are inside it.
 */
function ChecklistSection({ name, info, title, count, isEmpty, error, children }: ChecklistSectionProps) {
  return (
    <>
      <Alert severity="info">{info}</Alert>
      <Stack data-form-field={name} useFlexGap spacing={1}>
        <Stack direction="row" sx={{ justifyContent: 'space-between', alignItems: 'center' }}>
          <FormLabel component="h3">{title}</FormLabel>
          <Chip size="small" color={isEmpty ? 'default' : 'primary'} label={count} />
        </Stack>
        {error && <Alert severity="error">{error}</Alert>}
        {children}
      </Stack>
    </>
  );
}
