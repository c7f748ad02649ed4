/** What has happened to a target, in whole sentences of the Portal's words. */
import type { NomenclatureModel } from '../../../../client/records/portal';
import type { AttachmentType, TargetEvent, TargetFieldChange } from '../../../../client/records/target';
import { capitalizeWord, contractionDoOf } from '../../../../text/words/articles';
import { grammaticalGender } from '../../../../text/words/grammaticalGender';

const attachmentWord = (type: AttachmentType | undefined) => (type === 'FOTO' ? 'Foto' : 'Arquivo');

const createdWord = (targetWord: string) => (grammaticalGender(targetWord) === 'f' ? 'criada' : 'criado');

export function targetEventTitle(event: TargetEvent, targetWord: string): string {
  const { tipo, anexo, anexos = [], alteracoes = [] } = event;
  switch (tipo) {
    case 'AUTOMACAO_APOS_FINALIZACAO':
      return `Automação ${contractionDoOf(targetWord)} ${targetWord.toLocaleLowerCase('pt-BR')}`;
    case 'ALVO_CRIADO':
      return `${targetWord} ${createdWord(targetWord)}`;
    case 'ANEXOS_ADICIONADOS':
      return `${anexos.length} anexos adicionados`;
    case 'FOTO_ADICIONADA':
    case 'ARQUIVO_ADICIONADO':
      return `${attachmentWord(anexo?.tipo)} adicionado`;
    case 'ANEXO_REMOVIDO':
      return `${attachmentWord(anexo?.tipo)} removido`;
    default: {
      const isAboutPeople = alteracoes.some(({ campo }) => campo.startsWith('responsaveis.'));
      return tipo === 'ALVO_ALTERADO' && isAboutPeople ? 'Responsáveis alterados' : 'Alteração';
    }
  }
}

const ORIGINS: Partial<Record<string, string>> = {
  IMPORTACAO: 'por importação',
  API: 'via API',
};

/** Empty for what is told in another form: changes of fields, and automations. */
export function targetEventSentence(event: TargetEvent, targetWord: string): string {
  const { tipo, ator, origem, anexo, anexos = [] } = event;
  const ending = ator?.nome ? ` por ${ator.nome}.` : '.';
  switch (tipo) {
    case 'ALVO_CRIADO':
      return `${capitalizeWord(createdWord(targetWord))} ${ORIGINS[origem ?? ''] ?? 'manualmente'}${ending}`;
    case 'ANEXOS_ADICIONADOS': {
      const count = (type: AttachmentType, word: string) => {
        const found = anexos.filter((entry) => entry?.tipo === type).length;
        return found > 0 && `${found} ${word}${found === 1 ? '' : 's'}`;
      };
      return [count('FOTO', 'foto'), count('ARQUIVO', 'arquivo')].filter(Boolean).join(' · ') + ending;
    }
    case 'FOTO_ADICIONADA':
    case 'ARQUIVO_ADICIONADO':
    case 'ANEXO_REMOVIDO':
      return (anexo?.nome_arquivo || 'Anexo') + ending;
    default:
      return '';
  }
}

/** The files that were added together. */
export function addedFileLines({ anexos = [] }: TargetEvent): string[] {
  return anexos.filter(Boolean).map(({ tipo, nome_arquivo }) => `${attachmentWord(tipo)}: ${nome_arquivo}`);
}

export function changeAuthor({ ator, ator_tipo }: TargetEvent): string {
  if (!ator?.nome) return 'Sistema';
  return `${ator_tipo === 'SISTEMA' ? 'Autoridade global' : 'Usuário'}: ${ator.nome}`;
}

export function changedFieldLabel({ campo, label }: TargetFieldChange, words: NomenclatureModel): string {
  switch (campo) {
    case 'classificacao_ids':
      return capitalizeWord(words.classificacaoAlvo.plural, 'Classificações');
    case 'responsavel_usuario_id':
      return words.responsavelPrincipal.label;
    case 'responsavel_apoio_usuario_id':
      return words.responsavelApoio.label;
    default:
      return label;
  }
}
