/*
 * Plays the refusals named 'started' and waits for their end.
 */
import { playRefusals } from './playRefusals';

await playRefusals('started');
