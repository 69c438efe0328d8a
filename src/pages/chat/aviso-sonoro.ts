const CHAVE = 'vestorin.chat003.mudo';

export const mudo = (): boolean => localStorage.getItem(CHAVE) === '1';
export const silenciar = (sim: boolean): void => localStorage.setItem(CHAVE, sim ? '1' : '0');

let ultimo = 0;

/** A short tone for what a colleague wrote, at most once a second. A computer without sound loses nothing else. */
export function tocarAviso(): void {
  if (mudo() || Date.now() - ultimo < 1_000) return;
  ultimo = Date.now();
  try {
    const audio = new AudioContext();
    const tom = audio.createOscillator();
    const volume = audio.createGain();
    tom.frequency.value = 720;
    volume.gain.value = 0.035;
    tom.connect(volume).connect(audio.destination);
    tom.start();
    tom.stop(audio.currentTime + 0.12);
    // By the clock: where sound is blocked, the tone never ends.
    setTimeout(() => audio.close().catch(() => undefined), 500);
  } catch {
    // No audio output.
  }
}
