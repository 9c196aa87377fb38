"""The biquad example filters a real recording as the cookbook's formulae do in double precision."""

import array
import math
import subprocess
import tempfile
import unittest
import wave
from pathlib import Path

from programs import command

RECORDING = "/usr/share/sounds/sound-icons/xylofon.wav"


def low_pass(samples, cutoff, q):
    """In the transposed second form; the example is in the first."""
    omega = 2 * math.pi * cutoff
    alpha = math.sin(omega) / (2 * q)
    b = [(1 - math.cos(omega)) * weight for weight in (0.5, 1, 0.5)]
    a = [1 + alpha, -2 * math.cos(omega), 1 - alpha]
    first = second = 0
    for x in samples:
        y = (b[0] * x + first) / a[0]
        first, second = b[1] * x - a[1] * y + second, b[2] * x - a[2] * y
        yield y


class Biquad(unittest.TestCase):
    def test_a_recording(self):
        with wave.open(RECORDING) as recording:
            dry = [sample / 32768 for sample in array.array("h", recording.readframes(recording.getnframes()))]
            seconds = len(dry) / recording.getframerate()
        with tempfile.TemporaryDirectory() as folder:
            path = Path(folder) / "wet.wav"
            options = ["--input", RECORDING, "--seconds", seconds, "--channels", 1, "--format", "float", "-o", path]
            subprocess.run(command("workbench", "render", "examples/biquad.vlm", *options), check=True, timeout=300)
            wet = array.array("f", path.read_bytes()[-4 * len(dry) :])

        error = max(abs(ours - theirs) for ours, theirs in zip(wet, low_pass(dry, cutoff=0.0625, q=0.7)))
        change = max(abs(after - before) for after, before in zip(wet, dry))
        print(f"{len(dry)} samples, peak {max(map(abs, wet)):.3f}, changed by {change:.3f}, error {error:.2e}")
        self.assertGreater(change, 0.1)
        self.assertLess(error, 2e-6)


if __name__ == "__main__":
    unittest.main()
