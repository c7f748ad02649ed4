/** A form on its way to another Portal: a signed file, which the server describes before it takes it in. */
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

/** Something that the package only knows by its name. */
const packageReference = record({
  /** FOUND when this Portal has it. */
  status: text(),
  id: text(),
  sugerida: text(),
});
export type PackageReference = Infer<typeof packageReference>;

const packageAction = record({
  ordem: required.number,
  tipo: text(),
  formularioSugerido: orDefaults(record({ codigo: text(), nome: text() })),
  /** This Portal's form of that kind. */
  candidato: orDefaults(record({ id: text() })),
  designadoRegra: text(),
  designadoCandidato: orDefaults(record({ id: text(), identificacao_label: text() })),
  designadoUsuarioSugerido: orDefaults(record({ nome: text() })),
});
export type PackageAction = Infer<typeof packageAction>;

const toldPackage = record({
  codigoOrigem: text(),
  /** Not in use here. */
  codigoNovoSugerido: text(),
  pacote: orDefaults(record({ versaoFormato: text() })),
  /** Any one of them stops the import. */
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
          /** Pictures that explain questions. */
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

/** Its codes stand in several places, of which any may be empty. */
export const packagePreview = transform(toldPackage, (preview) => {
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

/** What a refusal tells when the code is in use already. */
export const codeInUse = record({ codigoNovoSugerido: withAliases(text(), 'codigoSugerido') });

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
