/*
 * Registers the refusal tests of the `packaged` scenario and both build updates.
 */
import { playRefusals } from './playRefusals';

await playRefusals('packaged');
