"""The tone example, through the workbench: a pure 440 Hz at half of full scale, and the same bytes every time."""

import array
import math
import subprocess
import tempfile
import unittest
import wave
from pathlib import Path

from programs import command


def render(path, rate):
    options = ["--seconds", 0.25, "--rate", rate, "-o", path]
    subprocess.run(command("workbench", "render", "examples/tone.vlm", *options), check=True, timeout=300)
    return path.read_bytes()


class Tone(unittest.TestCase):
    def test_at_two_sample_rates(self):
        with tempfile.TemporaryDirectory() as folder:
            path = Path(folder) / "tone.wav"
            for rate in (44100, 96000):
                rendered = render(path, rate)
                with wave.open(str(path)) as tone:
                    samples = array.array("h", tone.readframes(tone.getnframes()))
                self.assertEqual(len(samples), 2 * rate // 4)
                for index, sample in enumerate(samples):
                    expected = 0.5 * math.sin(2 * math.pi * 440 * (index // 2) / rate)
                    self.assertAlmostEqual(sample / 32768, expected, delta=1e-3)
            self.assertEqual(render(path, rate), rendered)


if __name__ == "__main__":
    unittest.main()
