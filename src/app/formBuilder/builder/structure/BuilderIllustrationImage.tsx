import { useQuery } from '@tanstack/react-query';
import { apiPath } from '../../../../client/apiPath';
import { fetchImageBlob } from '../../../../client/protectedImage';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { useBlobObjectUrl } from '../../../core/media/useBlobObjectUrl';

interface BuilderIllustrationImageProps {
  formId: string;
  question: FormQuestion;
}

/** Picture that explains a question. Renders nothing if it can't be loaded. */
export function BuilderIllustrationImage({ formId, question }: BuilderIllustrationImageProps) {
  const { id, titulo, imagem_ilustrativa_caminho: path } = question;
  const { data } = useQuery({
    // `path` is part of the key, as it changes with every upload, unlike the URL of the request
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
      // otherwise the flex container would stretch the picture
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
