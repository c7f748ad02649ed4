import { useQuery } from '@tanstack/react-query';
import { apiPath } from '../../../../client/apiPath';
import { fetchImageBlob } from '../../../../client/protectedImage';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { useBlobObjectUrl } from '../../../core/media/useBlobObjectUrl';

interface BuilderIllustrationImageProps {
  formId: string;
  question: FormQuestion;
}

/** The picture that explains a question of a form being built. One that can't be had is left out without a word. */
export function BuilderIllustrationImage({ formId, question }: BuilderIllustrationImageProps) {
  const { id, titulo, imagem_ilustrativa_caminho: path } = question;
  const { data } = useQuery({
    // each picture is stored under a path of its own, but asked for by the question
    queryKey: ['question-image', id, path],
    queryFn: ({ signal }) =>
      fetchImageBlob(apiPath`/formularios/${formId}/perguntas/${id}/imagem-ilustrativa`, signal),
    enabled: Boolean(path),
    staleTime: Number.POSITIVE_INFINITY,
  });
  const url = useBlobObjectUrl(data);
  if (!url) return null;
  return (
    <img
      src={url}
      alt={`Imagem ilustrativa: ${titulo}`}
      // a stack would stretch it to its own width
      style={{
        display: 'block',
        alignSelf: 'flex-start',
        maxWidth: '100%',
        maxHeight: 240,
        borderRadius: 8,
      }}
    />
  );
}
