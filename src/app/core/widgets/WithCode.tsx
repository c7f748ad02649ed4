interface WithCodeProps {
  text: string;
  code: string | null | undefined;
}

/** A text followed by a target's code. Browsers would break the line after the hyphen of "LJ-0298". */
export function WithCode({ text, code }: WithCodeProps) {
  return (
    <>
      {text}
      {text && code && ' · '}
      {code && <span style={WHOLE}>{code}</span>}
    </>
  );
}

const WHOLE = { display: 'inline-block' };
