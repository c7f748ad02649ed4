/*
 * Loads the structure of the form whose id is in the route and hands it to the builder, which the
 * key on the form's id remounts for another form. While there is no data, the page shows its own
 * header, so that loading and failure also offer a way back to the form list.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate, useParams } from 'react-router';
import { phrase } from '../../../text/words/agreement';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../core/widgets/PageHeader';
import { FormBuilder } from './FormBuilder';
import { formStructureQuery } from './formStructure';

export function FormBuilderPage() {
  const { formularioId = '' } = useParams();
  const { form } = usePortalWords();
  const navigate = useNavigate();
  const query = useQuery(formStructureQuery(formularioId));
  return (
    <>
      {!query.data && <PageHeader title={`Editor de ${form}`} onClose={() => navigate('/formularios')} />}
      <QueryContent
        query={query}
        loadingText={`Carregando ${form}...`}
        failureText={`Não foi possível carregar ${phrase('a', form)}.`}
      >
        {(data) => <FormBuilder key={data.form.id} data={data} />}
      </QueryContent>
    </>
  );
}
