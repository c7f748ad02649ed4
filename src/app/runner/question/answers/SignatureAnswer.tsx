import { SignaturePad } from '../../../core/signature/SignaturePad';
import type { RunnerQuestionCardProps } from '../cardProps';

export function SignatureAnswer(props: RunnerQuestionCardProps) {
  const { question, signatureMedia, disabled, onSaveSignature, onClearSignature } = props;
  const stored = signatureMedia?._local_custody
    ? { imageUrl: signatureMedia._local_preview_url ?? undefined }
    : { mediaId: signatureMedia?.id };
  return (
    <SignaturePad
      {...stored}
      disabled={disabled}
      onSave={(image) => onSaveSignature(question, image)}
      onClear={() => onClearSignature(question)}
    />
  );
}
