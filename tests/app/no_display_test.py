"""The program on a machine without a display."""

import os
import struct
import subprocess
import tempfile
import unittest
from pathlib import Path
from unittest.mock import patch

from programs import command


def picture_size(path):
    return struct.unpack_from(">II", Path(path).read_bytes(), 16)


class NoDisplay(unittest.TestCase):
    def setUp(self):
        scratch = tempfile.TemporaryDirectory()
        self.addCleanup(scratch.cleanup)
        self.folder = Path(scratch.name)

    def start(self, program, *arguments, exit_code=0):
        """The lines that it printed."""
        environment = os.environ | {"DISPLAY": "", "XDG_CACHE_HOME": str(self.folder)}
        result = subprocess.run(command(program, *arguments), env=environment, text=True, timeout=240,
                                stdout=subprocess.PIPE, stderr=subprocess.STDOUT)
        self.assertEqual(result.returncode, exit_code, result.stdout)
        return result.stdout.splitlines()

    def append(self, module_file):
        instrument = self.folder / "instrument"
        self.start("workbench", "export", module_file, "--program", "-o", instrument)
        return instrument

    def test_the_empty_window_becomes_a_picture(self):
        [line] = self.start("velomander")
        self.assertIn("no display", line)
        self.assertEqual(picture_size(line.split()[-1]), (1280, 772))

    def test_an_appended_module_is_the_one_that_is_played(self):
        [line] = self.start(self.append("examples/fader.vlm"))
        self.start("workbench", "panel", "examples/fader.vlm", "-o", self.folder / "panel.png")
        self.assertEqual(picture_size(self.folder / "panel.png"), (384, 224))
        self.assertEqual(Path(line.split()[-1]).read_bytes(), (self.folder / "panel.png").read_bytes())

    def test_a_packer_makes_a_program_smaller_and_one_that_is_killed_leaves_it_whole(self):
        packer, sizes = self.folder / "upx", []
        for work in ('head -c 9999 "$2" > "$2.upx"; kill -KILL $$', 'strip "$2"'):
            packer.write_text("#!/bin/sh\n" + work)
            packer.chmod(0o755)
            with patch.dict(os.environ, PATH=f"{self.folder}:{os.environ['PATH']}"):
                instrument = self.append("examples/fader.vlm")
            sizes.append(instrument.stat().st_size)
            self.assertIn("a picture of the panel", *self.start(instrument))
        self.assertLess(sizes[1], sizes[0])

    def test_a_damaged_block_is_named_for_what_it_is(self):
        instrument = self.append("examples/fader.vlm")
        whole = instrument.read_bytes()
        for from_end, complaint in ((9, "longer than the file"), (15, "no entry mod.vle"), (21, "outside the file"),
                                    (300, "damaged")):
            damaged = bytearray(whole)
            damaged[-from_end] ^= 0x40
            instrument.write_bytes(damaged)
            [line] = self.start(instrument, exit_code=1)
            self.assertIn(complaint, line)
        instrument.write_bytes(whole[:-100])
        [line] = self.start(instrument, exit_code=1)
        self.assertIn("lost its end", line)
        self.assertIn(str(instrument), line)

    def test_what_makes_sound_leaves_ten_seconds_of_it(self):
        _, line = self.start("velomander", "--play", "examples/synth.vlm")
        wave = Path(line.split()[-1]).read_bytes()
        (bytes_a_second,) = struct.unpack_from("<I", wave, 28)
        samples = wave[wave.index(b"data") + 8:]
        self.assertEqual(len(samples), 10 * bytes_a_second)
        self.assertTrue(any(samples))


if __name__ == "__main__":
    unittest.main()
