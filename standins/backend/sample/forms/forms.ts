/** Builds the sample forms of a Portal from their short descriptions. */
import type { QuestionTypeRecord } from '../../../../src/form/authoring/records';
import type { FormQuestion, FormRule, FormSection } from '../../../../src/form/records/formRecords';
import type { Portal } from '../../data/backendData';
import type { StoredFile } from '../../data/files';
import type { Form } from '../../data/forms';
import { NEW_QUESTION } from '../../forms/questions';
import { buildForm, NEW_FORM_SETTINGS } from '../../forms/settings';
import { SampleRandom } from '../random';
import type { FormDraft, QuestionDraft, RuleDraft, SectionDraft } from './formDrafts';

/** A form with the descriptions of its questions by id, which contain the sample answers. */
export interface SampleForm {
  form: Form;
  /**
   * The keys are the ids of the built questions, which is how the sample answers find their draft
   * again.
   */
  drafts: Map<string, QuestionDraft>;
}

/**
 * Adds the categories first and then the forms, which refer to them by id. The result has the
 * order of the drafts.
 */
export function addForms(
  portal: Portal,
  drafts: FormDraft[],
  types: QuestionTypeRecord[],
  illustration: StoredFile,
  random = new SampleRandom(`forms of ${portal.nome}`),
): SampleForm[] {
  // The Map keeps one entry for each category name, so two drafts with the same category end up
  // with the same id.
  const categories = new Map(drafts.map(({ categoria }) => [categoria, random.id()]));
  for (const [nome, id] of categories) portal.categorias_formularios.set(id, { id, nome, ativo: true });
  return drafts.map((draft) => {
    // Each form has its own builder, so keys only need to be unique within a form and rules can't
    // reach into another one.
    const builder = new FormBuilder(portal, types, illustration, random);
    const form = builder.build(draft, categories.get(draft.categoria) ?? '');
    portal.formularios.set(form.id, form);
    return { form, drafts: builder.questionDrafts };
  });
}

/**
 * Builds one form from its draft. Sections and questions come first and record their keys in
 * `idsByKey`; the rules then look up their targets there. An instance is meant for a single
 * `build`, since its maps are never cleared.
 */
class FormBuilder {
  readonly questionDrafts = new Map<string, QuestionDraft>();
  /** Ids of the sections and questions that rules refer to. */
  private readonly idsByKey = new Map<string, string>();
  /**
   * All parts of a form share the time of the illustration file as their last change.
   */
  private readonly createdAt: string;

  constructor(
    private readonly portal: Portal,
    private readonly types: QuestionTypeRecord[],
    private readonly illustration: StoredFile,
    private readonly random: SampleRandom,
  ) {
    this.createdAt = illustration.updated_at;
  }

  build(draft: FormDraft, categoria_id: string): Form {
    const secoes = draft.sections.map((section, index) => this.section(section, index + 1));
    // rules are added last, as they may refer to later questions
    draft.sections.forEach((section, index) => {
      section.questions.forEach(({ rules = [] }, position) => {
        // Built sections and questions have the order of the draft, so the same positions lead to
        // the question that the rule belongs to.
        const question = secoes[index]?.questions[position];
        if (question) question.rules = rules.map((rule) => this.rule(rule, question));
      });
    });
    // Takes out what isn't a setting of the form. The rest is spread after `ativo: true`, so a
    // draft can make its form inactive.
    const { categoria: _, sections: _drafts, ...settings } = draft;
    return {
      ...buildForm({ ...NEW_FORM_SETTINGS, ativo: true, ...settings, categoria_id }, this.createdAt),
      id: this.random.id(),
      secoes,
    };
  }

  private section(
    { key, nome, peso = 1, nova_pagina = false, questions }: SectionDraft,
    ordem: number,
  ): FormSection {
    return {
      id: this.createId(key),
      nome,
      descricao: null,
      ordem,
      peso,
      ativa: true,
      nova_pagina,
      updated_at: this.createdAt,
      questions: questions.map((question, index) => this.question(question, index + 1)),
    };
  }

  /**
   * The details of the draft are spread after the defaults and win over them, while options and
   * rules are set last in the form they have in a record.
   */
  private question(draft: QuestionDraft, ordem: number): FormQuestion {
    // rules are added later, and sample answers aren't part of the question
    const { key, illustrated, options = [], rules: _r, examples: _e, usual: _u, ...details } = draft;
    const id = this.createId(key);
    // Keeps the whole draft, including the examples that are left out of the question.
    this.questionDrafts.set(id, draft);
    return {
      ...NEW_QUESTION,
      id,
      tipo_pergunta_id: this.types.find(({ codigo }) => codigo === draft.tipo_pergunta_codigo)?.id,
      ordem,
      imagem_ilustrativa_caminho: illustrated ? this.addIllustration(id) : null,
      updated_at: this.createdAt,
      ...details,
      options: options.map(([descricao, pontuacao], index) => ({
        id: this.random.id(),
        descricao,
        ordem: index + 1,
        pontuacao,
        ativa: true,
        updated_at: this.createdAt,
      })),
      rules: [],
    };
  }

  /**
   * Turns a draft into a rule on an option or on a number. `when` is first compared with the
   * option texts of the source question; a pair of operator and number never equals a text, so it
   * gives a numeric rule.
   */
  private rule({ when, action, target }: RuleDraft, source: FormQuestion): FormRule {
    const targetId = this.idsByKey.get(target);
    const option = source.options.find(({ descricao }) => descricao === when);
    const [operador_comparacao, valor_comparacao] = typeof when === 'string' ? [null, null] : when;
    // Fails for an unknown target key, and for a text that is no option: "sim" doesn't match the
    // option "Sim" and leaves no operator either.
    if (!targetId || (!option && !operador_comparacao)) {
      throw new Error(`A rule of "${source.titulo}" points at nothing.`);
    }
    // The end of the action name tells whether the target id is that of a section or of a
    // question, and the other field stays null.
    const showsSection = action.endsWith('_SECAO');
    return {
      id: this.random.id(),
      nome: null,
      descricao: null,
      tipo_condicao: option ? 'OPCAO' : 'NUMERICO',
      opcao_origem_id: option?.id ?? null,
      operador_comparacao,
      valor_comparacao,
      tipo_acao: action,
      pergunta_destino_id: showsSection ? null : targetId,
      secao_destino_id: showsSection ? targetId : null,
      ativa: true,
      updated_at: this.createdAt,
    };
  }

  /**
   * Every part gets an id, but only those with a key can be the target of a rule. If a key is
   * repeated, the last one wins.
   */
  private createId(key: string | undefined): string {
    const id = this.random.id();
    if (key) this.idsByKey.set(key, id);
    return id;
  }

  private addIllustration(questionId: string): string {
    const path = `perguntas/${questionId}/1.jpg`;
    // Every illustrated question has its own path, but all paths lead to the same file.
    this.portal.imagens_perguntas.set(path, this.illustration);
    return path;
  }
}
