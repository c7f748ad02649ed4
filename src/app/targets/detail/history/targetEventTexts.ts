/** Describes the changes to a target in the Portal's own words. */
import type { AttachmentType, TargetEvent, TargetFieldChange } from '../../../../client/records/target';
import { countText } from '../../../../text/numbers';
import { inflect, phrase } from '../../../../text/words/agreement';
import { capitalizeWord } from '../../../../text/words/casing';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

/**
 * Everything but a photo counts as a file.
 */
const attachmentTypeLabel = (type: AttachmentType) => (type === 'FOTO' ? 'Foto' : 'Arquivo');

/** `target` is the Portal's word for a target. */
export function targetEventTitle(event: TargetEvent, target: string): string {
  const { tipo, anexo, anexos, alteracoes } = event;
  // Read for every type of event, so `anexo` has to be an object even where no attachment is
  // involved. The label also sets the gender of the participle: "Foto removida", but "Arquivo
  // removido".
  const attachment = attachmentTypeLabel(anexo.tipo);
  switch (tipo) {
    case 'AUTOMACAO_APOS_FINALIZACAO':
      return `Automação ${phrase('da', target)}`;
    case 'ALVO_CRIADO':
      return `${capitalizeWord(target)} ${inflect('criada', target)}`;
    case 'ANEXOS_ADICIONADOS':
      return countText(anexos.length, 'anexo adicionado', 'anexos adicionados');
    case 'FOTO_ADICIONADA':
    case 'ARQUIVO_ADICIONADO':
      return `${attachment} ${inflect('adicionada', attachment)}`;
    case 'ANEXO_REMOVIDO':
      return `${attachment} ${inflect('removida', attachment)}`;
    default: {
      // Matches fields such as `responsaveis.APOIO`. One of them is enough for the title, even if
      // other fields changed in the same event.
      const isAboutPeople = alteracoes.some(({ campo }) => campo.startsWith('responsaveis.'));
      return tipo === 'ALVO_ALTERADO' && isAboutPeople ? 'Responsáveis alterados' : 'Alteração';
    }
  }
}

/**
 * The type demands words for each origin, so a new one fails to compile until it has them.
 */
const ORIGINS: Record<TargetEvent['origem'], string> = {
  MANUAL: 'manualmente',
  IMPORTACAO: 'por importação',
  API: 'via API',
};

/** Empty for field changes and automations, which are shown as lists. */
export function describeTargetEvent(event: TargetEvent, target: string): string {
  const { tipo, ator, origem, anexo, anexos } = event;
  // Without a name the sentence just gets its full stop.
  const ending = ator.nome ? ` por ${ator.nome}.` : '.';
  switch (tipo) {
    case 'ALVO_CRIADO':
      return `${inflect('Criada', target)} ${ORIGINS[origem]}${ending}`;
    case 'ANEXOS_ADICIONADOS': {
      // A type that doesn't occur gives `false`, which the filter drops together with its
      // separator. Two photos and a file become "2 fotos · 1 arquivo", two photos alone "2 fotos".
      // Adding an "s" forms the plural of both words.
      const count = (type: AttachmentType, word: string) => {
        const found = anexos.filter((entry) => entry.tipo === type).length;
        return found > 0 && countText(found, word, `${word}s`);
      };
      return [count('FOTO', 'foto'), count('ARQUIVO', 'arquivo')].filter(Boolean).join(' · ') + ending;
    }
    case 'FOTO_ADICIONADA':
    case 'ARQUIVO_ADICIONADO':
    case 'ANEXO_REMOVIDO':
      return anexo.nome_arquivo + ending;
    default:
      return '';
  }
}

/**
 * Gives lines such as "Foto: fachada.jpg", in the event's order and with equal names repeated.
 */
export const listAddedFiles = ({ anexos }: TargetEvent): string[] =>
  anexos.map(({ tipo, nome_arquivo }) => `${attachmentTypeLabel(tipo)}: ${nome_arquivo}`);

export function targetEventAuthorText({ ator, ator_tipo }: TargetEvent): string {
  // Comes first, so that an actor without a name is the system, whatever its type.
  if (!ator.nome) return 'Sistema';
  return `${ator_tipo === 'SISTEMA' ? 'Autoridade global' : 'Usuário'}: ${ator.nome}`;
}

/**
 * Three fields are named in the Portal's own words. Others keep the label that came with the
 * change, such as "Apoio" for `responsaveis.APOIO`.
 */
export function changedFieldLabel({ campo, label }: TargetFieldChange, words: PortalWords): string {
  switch (campo) {
    case 'classificacao_ids':
      return capitalizeWord(words.classifications);
    case 'responsavel_usuario_id':
      return words.MainResponsible;
    case 'responsavel_apoio_usuario_id':
      return words.SupportResponsible;
    default:
      return label;
  }
}
