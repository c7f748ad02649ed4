/**
 * Signs exported forms. The signature is the last line and covers every byte before it, so that neither the data nor
 * the visible page can be changed. A file is parsed only after its signature was verified.
 */
import { generateKeyPairSync, sign, verify } from 'node:crypto';
import { Failure } from '../../http/failures';

const MARK = '<!-- tovalin-assinatura: ';
const END = ' -->\n';

export class PackageSeal {
  /** All Portals share one key pair, as forms are exported from one and imported into another. */
  private readonly keys = generateKeyPairSync('ed25519');

  close(document: string): Buffer {
    const signature = sign(null, Buffer.from(document), this.keys.privateKey).toString('base64');
    return Buffer.from(document + MARK + signature + END);
  }

  open(file: Buffer): string {
    const end = file.lastIndexOf(MARK);
    if (end < 0) throw new Failure(422, 'SIGNATURE_MISSING', 'O pacote não tem assinatura.');
    const document = file.subarray(0, end);
    const signature = Buffer.from(
      file.toString('latin1', end + MARK.length, file.length - END.length),
      'base64',
    );
    const isWhole = file.subarray(end).equals(Buffer.from(MARK + signature.toString('base64') + END));
    if (!isWhole || !verify(null, document, this.keys.publicKey, signature)) {
      throw new Failure(
        422,
        'SIGNATURE_INVALID',
        'O pacote foi alterado ou não foi emitido por este serviço.',
      );
    }
    return document.toString();
  }
}
