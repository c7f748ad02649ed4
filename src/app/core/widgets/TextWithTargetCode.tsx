interface TextWithCodeProps {
  text: string;
  code: string | null | undefined;
}

/** A text followed by a target's code. Browsers would break the line after the hyphen of "LJ-0298". */
export function TextWithTargetCode({ text, code }: TextWithCodeProps) {
  return (
    <>
      {text}
      {text && code && ' · '}
      {code && <span style={UNBROKEN}>{code}</span>}
    </>
  );
}

const UNBROKEN = { display: 'inline-block' };
