"""`workbench asm`, from a text file to the lanes that its code computed."""

import subprocess
import tempfile
import unittest
from pathlib import Path

from programs import command


def workbench_asm(*arguments):
    return subprocess.run(command("workbench", "asm", *arguments), capture_output=True, text=True, timeout=120)


class WorkbenchAsm(unittest.TestCase):
    def test_lists_and_runs_a_text(self):
        result = workbench_asm(Path(__file__).with_name("gain.txt"), "--in", 0.5, "--samples", 4)
        self.assertEqual(result.returncode, 0, result.stderr)
        self.assertRegex(result.stdout, r"1 +21 bytes")
        self.assertRegex(result.stdout, r"ebp\+4192 +gain=0.5")
        self.assertRegex(result.stdout, r"7 +0F 59 85 60 10 00 00 +mulps xmm0,dword ptr \[ebp\+4192\]")
        self.assertEqual(result.stdout.count("out  0.25 0.25 0.25 0.25"), 4)

    def test_says_where_a_text_stops(self):
        with tempfile.NamedTemporaryFile("w") as text:
            print("fld1;\nfld gain;", file=text, flush=True)
            result = workbench_asm(text.name)
        self.assertEqual(result.returncode, 1)
        self.assertIn('line 2: "fld gain;" is not understood', result.stderr)


unittest.main()
