/** A form on its way to another Portal: a signed file, which the server describes before it takes it in. */
import {
  alsoCalled,
  derived,
  id,
  list,
  needed,
  number,
  type Read,
  record,
  text,
  whole,
} from '../../text/data/door';

/** Something that the package only knows by its name. */
const packageReference = record({
  /** FOUND when this Portal has it. */
  status: text(),
  id: text(),
  sugerida: text(),
});
export type PackageReference = Read<typeof packageReference>;

const packageAction = record({
  ordem: needed.number,
  tipo: text(),
  formularioSugerido: whole(record({ codigo: text(), nome: text() })),
  /** This Portal's form of that kind. */
  candidato: whole(record({ id: text() })),
  designadoRegra: text(),
  designadoCandidato: whole(record({ id: text(), identificacao_label: text() })),
  designadoUsuarioSugerido: whole(record({ nome: text() })),
});
export type PackageAction = Read<typeof packageAction>;

const toldPackage = record({
  codigoOrigem: text(),
  /** Not in use here. */
  codigoNovoSugerido: text(),
  pacote: whole(record({ versaoFormato: text() })),
  /** Any one of them stops the import. */
  bloqueios: list(text()),
  avisos: list(text()),
  formulario: whole(
    record({
      nome: text(),
      descricao: text(),
      codigoOrigem: text(),
      codigoSugerido: text(),
      codigoNovoSugerido: text(),
      configuracoes: whole(record({ visibilidadeTipo: text('TODOS') })),
      resumo: whole(
        record({
          totalSecoes: number(),
          totalPerguntas: number(),
          totalOpcoes: number(),
          totalRegras: number(),
          totalAutomacoes: number(),
          /** Pictures that explain questions. */
          totalAssets: number(),
        }),
      ),
    }),
  ),
  dependencias: whole(
    record({
      categoria: whole(record({ ...packageReference.members, sugerida: text('não informada') })),
      classificacoes: list(packageReference),
      automacoes: list(packageAction),
    }),
  ),
});

/** Its codes stand in several places, of which any may be empty. */
export const packagePreview = derived(toldPackage, (preview) => {
  const { formulario, codigoOrigem, codigoNovoSugerido } = preview;
  const suggested = codigoNovoSugerido || formulario.codigoNovoSugerido;
  return {
    ...preview,
    codigoOrigem: codigoOrigem || formulario.codigoOrigem || formulario.codigoSugerido,
    codigoNovoSugerido: suggested || formulario.codigoSugerido,
  };
});
export type PackagePreview = Read<typeof packagePreview>;

export const importedForm = record({ id, nome: text(), codigo: text() });
export type ImportedForm = Read<typeof importedForm>;

/** What a refusal tells when the code is in use already. */
export const codeInUse = record({ codigoNovoSugerido: alsoCalled(text(), 'codigoSugerido') });

/** What takes the place of the package's references in this Portal. */
export interface PackageMappings {
  codigo: string;
  categoria_id: string;
  /** By their names in the package; an empty one is left out, with the actions that use it. */
  classificacoes: Record<string, string>;
  automacoes: ActionMapping[];
}

export interface ActionMapping {
  ordem: number;
  /** An action that nobody has confirmed comes in switched off. */
  confirmado: boolean;
  formulario_destino_id?: string;
  designado_usuario_id?: string;
}
