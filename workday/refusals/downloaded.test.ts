/*
 * Registers the refusal tests of the `downloaded` scenario, which uses default build switches.
 */
import { playRefusals } from './playRefusals';

await playRefusals('downloaded');
