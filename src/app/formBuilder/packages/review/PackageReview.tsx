/*
 * Lets the user decide what the package becomes in this Portal: its code, its category, a record
 * for each classification and a card for each action that creates an execution. The preview in
 * `read` says which references there are, and the mappings in `packageImport` say what they are
 * mapped to. The two are matched by `sugerida` for classifications and by `ordem` for actions.
 * Each edit goes to `updateMappings` as a partial change, so the component keeps no copy.
 */
import { Alert, Box, Paper, Stack, TextField, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { ActionMapping } from '../../../../form/authoring/formPackage';
import { textOrDash } from '../../../../text/cells';
import { inflect } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { SearchableSelect } from '../../../core/widgets/forms/fields/SearchableSelect';
import { QueryFailure } from '../../../core/widgets/loading/QueryFailure';
import { NoCategoryAlert } from '../../NoCategoryAlert';
import type { CheckedPackage, PackageImport } from '../usePackageImport';
import { ActionMappingCard } from './ActionMappingCard';
import { PackageSummary } from './PackageSummary';

interface PackageReviewProps {
  packageImport: PackageImport;
  read: CheckedPackage;
  words: PortalWords;
}

/** Second step of the import: shows the package, and lets the user map its references to records of this Portal. */
export function PackageReview({ packageImport, read, words }: PackageReviewProps) {
  // `codeError` is set when the server has refused the code as taken, and editing the code clears
  // it. The alert about missing categories checks `categories.data` besides `offered`, as
  // otherwise it would appear before the categories have loaded.
  const { mappings, updateMappings, codeError, categories, offered } = packageImport;
  const { preview, options } = read;
  // These are the references of the package. `mappings.classificacoes` is instead a record from
  // `sugerida` to the chosen id, where an empty id means that nothing is associated. Its handler
  // spreads the old record, as `updateMappings` would otherwise replace it by the single changed
  // entry.
  const { categoria, classificacoes, automacoes } = preview.dependencias;
  const { Classification } = words;
  // Actions of other types get no card. Their mappings remain in the list all the same and are
  // sent with `confirmado` false, as `buildSuggestedMappings` creates one for each action.
  const newExecutions = automacoes.filter(({ tipo }) => tipo === 'CRIAR_EXECUCAO');

  // Hands over the whole list, because `updateMappings` merges only the top level and a shorter
  // list would drop the other actions. With the actions 1, 2 and 3, a change to 2 keeps the
  // entries of 1 and 3 as they are.
  const updateActionMapping = (changed: ActionMapping) =>
    updateMappings({
      automacoes: mappings.automacoes.map((mapping) => (mapping.ordem === changed.ordem ? changed : mapping)),
    });

  return (
    <>
      <PackageSummary preview={preview} />
      {preview.formulario.configuracoes.visibilidadeTipo !== 'TODOS' && (
        <Alert severity="warning">
          <strong>Aviso de Visibilidade Restrita</strong>
          <Box>
            Os usuários e equipes vinculados ao formulário original não são transportados por segurança.
            Configure os acessos operacionais no Portal após a importação.
          </Box>
        </Alert>
      )}
      <PackageReviewHeading>Configurações de Importação</PackageReviewHeading>
      <QueryFailure query={categories} />
      {categories.data && offered.length === 0 && <NoCategoryAlert />}
      <Stack direction={{ xs: 'column', sm: 'row' }} useFlexGap spacing={2}>
        <TextField
          fullWidth
          required
          label="Código do novo modelo"
          value={mappings.codigo}
          error={codeError !== ''}
          helperText={[
            codeError || 'Defina o código exclusivo deste formulário no Portal.',
            preview.codigoOrigem && `Código original: ${preview.codigoOrigem}`,
          ].join(' ')}
          onChange={({ target }) => updateMappings({ codigo: target.value })}
        />
        <SearchableSelect
          required
          label={`Categoria de ${words.Forms}`}
          options={offered.map(({ id, nome }) => ({ value: id, label: textOrDash(nome) }))}
          value={mappings.categoria_id}
          error={!mappings.categoria_id}
          helperText={
            offered.some(({ id }) => id === categoria.id)
              ? `Categoria sugerida ("${categoria.sugerida}") localizada no Portal.`
              : `A categoria sugerida ("${categoria.sugerida}") não existe. Selecione uma categoria ativa.`
          }
          onChange={(categoria_id) => updateMappings({ categoria_id })}
        />
      </Stack>
      {classificacoes.length > 0 && (
        <PackageReviewHeading>Mapeamento de {Classification} (Aplicabilidade)</PackageReviewHeading>
      )}
      {classificacoes.map(({ sugerida }) => (
        <Paper key={sugerida} variant="outlined" sx={{ p: 2 }}>
          <Typography sx={{ mb: 1.5 }}>
            Referência no pacote: <strong>{sugerida}</strong>
          </Typography>
          <SearchableSelect
            label={`Vincular a ${Classification} existente`}
            placeholder="Não associar"
            options={options.classificacoes.map(({ id, nome }) => ({ value: id, label: nome }))}
            value={mappings.classificacoes[sugerida] ?? ''}
            onChange={(id) =>
              updateMappings({ classificacoes: { ...mappings.classificacoes, [sugerida]: id } })
            }
          />
        </Paper>
      ))}
      {newExecutions.length > 0 && (
        <PackageReviewHeading>
          Ações de Automação (Criar {words.Execution} {inflect('Encadeada', words.Execution)})
        </PackageReviewHeading>
      )}
      {newExecutions.map((action) => {
        // Searched by `ordem` and not by position, as `newExecutions` is filtered: if only the
        // second of two actions creates an execution, the first card belongs to the second
        // mapping. An action without a mapping gets no card.
        const mapping = mappings.automacoes.find(({ ordem }) => ordem === action.ordem);
        return (
          mapping && (
            <ActionMappingCard
              key={action.ordem}
              {...{ action, mapping, options, words }}
              onChange={updateActionMapping}
            />
          )
        );
      })}
    </>
  );
}

/**
 * Is an h3 for the document outline and screen readers, but looks like a subtitle.
 */
function PackageReviewHeading({ children }: { children: ReactNode }) {
  return (
    <Typography component="h3" variant="subtitle1" sx={{ fontWeight: 700 }}>
      {children}
    </Typography>
  );
}
