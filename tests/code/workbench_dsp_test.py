"""`workbench asm --dsp` translates, lists and runs DSP code."""

import subprocess
import unittest
from pathlib import Path

from programs import command

HERE = Path(__file__).parent


def workbench(*arguments):
    return subprocess.run(command("workbench", "asm", *arguments), capture_output=True, text=True, timeout=120)


class DspCode(unittest.TestCase):
    def test_a_filter_settles(self):
        printed = workbench(HERE / "filter.txt", "--dsp", "--in", 0.5, "--samples", 8).stdout
        self.assertIn("mulps xmm0,F0P5;", printed)
        lines = printed.split("outputs\n")[1].splitlines()
        lanes = [[float(word) for word in line.split()[2:]] for line in lines]
        self.assertEqual(lanes, [[0.5 - 0.25 / 2**sample] * 4 for sample in range(8)])

    def test_a_text_of_another_language_is_an_error(self):
        result = workbench(HERE / "../asm/gain.txt", "--dsp")
        self.assertNotEqual(result.returncode, 0)
        self.assertIn("line 6: \"movaps\" isn't declared", result.stderr)


if __name__ == "__main__":
    unittest.main()
