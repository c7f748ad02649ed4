/** Import of a form from another Portal: a signed file, which the server previews before importing it. */
import {
  type Infer,
  id,
  list,
  number,
  orDefaults,
  record,
  required,
  text,
  transform,
  withAliases,
} from '../../text/data/schema';

/** A category or classification that the package names, and its match in this Portal. */
const packageReference = record({
  /** FOUND if this Portal has a match. */
  status: text(),
  id: text(),
  sugerida: text(),
});
export type PackageReference = Infer<typeof packageReference>;

const packageAction = record({
  ordem: required.number,
  tipo: text(),
  formularioSugerido: orDefaults(record({ codigo: text(), nome: text() })),
  /** The matching form of this Portal. */
  candidato: orDefaults(record({ id: text() })),
  designadoRegra: text(),
  designadoCandidato: orDefaults(record({ id: text(), identificacao_label: text() })),
  designadoUsuarioSugerido: orDefaults(record({ nome: text() })),
});
export type PackageAction = Infer<typeof packageAction>;

const sentPackagePreview = record({
  codigoOrigem: text(),
  /** A code that no form of this Portal has yet. */
  codigoNovoSugerido: text(),
  pacote: orDefaults(record({ versaoFormato: text() })),
  /** Problems that prevent the import. */
  bloqueios: list(text()),
  avisos: list(text()),
  formulario: orDefaults(
    record({
      nome: text(),
      descricao: text(),
      codigoOrigem: text(),
      codigoSugerido: text(),
      codigoNovoSugerido: text(),
      configuracoes: orDefaults(record({ visibilidadeTipo: text('TODOS') })),
      resumo: orDefaults(
        record({
          totalSecoes: number(),
          totalPerguntas: number(),
          totalOpcoes: number(),
          totalRegras: number(),
          totalAutomacoes: number(),
          /** Number of images that illustrate questions. */
          totalAssets: number(),
        }),
      ),
    }),
  ),
  dependencias: orDefaults(
    record({
      categoria: orDefaults(record({ ...packageReference.members, sugerida: text('não informada') })),
      classificacoes: list(packageReference),
      automacoes: list(packageAction),
    }),
  ),
});

/** Fills in the form's codes, as servers send them in different members. */
export const packagePreview = transform(sentPackagePreview, (preview) => {
  const { formulario, codigoOrigem, codigoNovoSugerido } = preview;
  const suggested = codigoNovoSugerido || formulario.codigoNovoSugerido;
  return {
    ...preview,
    codigoOrigem: codigoOrigem || formulario.codigoOrigem || formulario.codigoSugerido,
    codigoNovoSugerido: suggested || formulario.codigoSugerido,
  };
});
export type PackagePreview = Infer<typeof packagePreview>;

export const importedForm = record({ id, nome: text(), codigo: text() });
export type ImportedForm = Infer<typeof importedForm>;

/** Error details if the form's code is already in use. */
export const codeInUseError = record({ codigoNovoSugerido: withAliases(text(), 'codigoSugerido') });

/** What the user chose for the import: records of this Portal that replace those named in the package. */
export interface PackageMappings {
  codigo: string;
  categoria_id: string;
  /**
   * Ids in this Portal, by the classification's name in the package. A classification without an id isn't imported, nor
   * are actions that use it.
   */
  classificacoes: Record<string, string>;
  automacoes: ActionMapping[];
}

export interface ActionMapping {
  ordem: number;
  /** Actions that the user hasn't confirmed are imported switched off. */
  confirmado: boolean;
  formulario_destino_id?: string;
  designado_usuario_id?: string;
}
