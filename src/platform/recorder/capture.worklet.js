/* Runs beside the sound card: hands each piece of sound to the encoder, past the page and whatever keeps it busy. */
class Capture extends AudioWorkletProcessor {
  constructor() {
    super()
    this.piece = new Float32Array(1152)
    this.filled = 0
    this.port.onmessage = ({ data }) => {
      if (data === 'end') this.encoder.postMessage(data)
      else this.encoder = data
    }
  }

  process([[sound]]) {
    for (let at = 0; sound && at < sound.length;) {
      const count = Math.min(sound.length - at, this.piece.length - this.filled)
      this.piece.set(sound.subarray(at, at + count), this.filled)
      at += count
      this.filled += count
      if (this.filled < this.piece.length) break
      this.encoder?.postMessage(this.piece, [this.piece.buffer])
      this.piece = new Float32Array(1152)
      this.filled = 0
    }
    return true
  }
}

registerProcessor('capture', Capture)
