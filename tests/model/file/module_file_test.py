"""Module files as a stranger reads them, and `workbench copy` and `dump`."""

import io
import struct
import subprocess
import tempfile
import unittest
import zipfile
from pathlib import Path

from programs import command

EXAMPLE = Path("examples/modules.vlm")
MODULE, FLOAT, WIRELESS_OUT = 1, 11, 401


class Reader:
    """Knows the format from its description alone, and of the kinds those that the example has."""

    def __init__(self, path):
        with zipfile.ZipFile(path) as archive:
            self.entries = archive.namelist()
            self.stream = io.BytesIO(archive.read(self.entries[0]))
        self.components, self.links = [], 0

    def take(self, layout):
        values = struct.unpack("<" + layout, self.stream.read(struct.calcsize("<" + layout)))
        return values[0] if len(values) == 1 else values

    def text(self):
        length = self.take("B")
        return self.stream.read(length if length < 255 else self.take("H")).decode("cp1252")

    def ints(self):
        return [self.take("i") for _ in range(self.take("i"))]

    def module(self):
        _view, label, _place = self.take("fff"), self.text(), self.take("BB")
        for _ in range(self.take("B")):
            self.component()
        for _ in range(self.take("H")):
            self.take(f"{2 * self.take('B')}x hB hB BB")
            self.links += 1
        _size, _sync_id = self.take("ii"), self.take("B") and self.take("H")
        assert self.take("BBB") == (0, 0, 0), "panels"
        self.take("BB")
        return label

    def component(self):
        data = {
            FLOAT: lambda: self.take("fBBf")[-1],
            59: lambda: None,
            88: lambda: (self.take("fBB"), self.text()),
            120: lambda: (self.ints(), self.ints()),
            121: lambda: None,
            124: lambda: None,
            138: lambda: (self.take("BB"), self.text()),
            139: lambda: self.take("iB"),
            WIRELESS_OUT: lambda: (self.take("iB"), [self.ints() for _ in range(self.take("i"))])[1],
            236: lambda: (self.take("ff"), self.text()),
            402: lambda: self.take("BBh"),
        }
        kind = self.take("H")
        if kind == MODULE:
            self.components.append((kind, self.module(), None))
        else:
            _place, label = self.take("BB"), self.text()
            self.components.append((kind, label, data[kind]()))


def workbench(*arguments):
    return subprocess.run(command("workbench", *arguments), capture_output=True, text=True, timeout=120)


class ModuleFile(unittest.TestCase):
    def setUp(self):
        self.folder = Path(self.enterContext(tempfile.TemporaryDirectory()))

    def test_a_stranger_walks_it_to_its_last_byte(self):
        file = Reader(EXAMPLE)
        _width, _height, signature, version, _flags, count = file.take("ii4sHBi")
        self.assertEqual((file.entries, signature, version), (["schematic.vlm"], b"VLMH", 104))
        self.assertEqual((file.text(), file.take("HH")), ("Modules", (0, 0)))
        self.assertEqual(file.take("i"), 0, "bitmaps")
        file.component()
        self.assertEqual(file.ints(), [], "the path to the preset manager")
        self.assertEqual(file.stream.read(), b"")

        self.assertEqual((len(file.components), file.links), (count, 13))
        self.assertIn((FLOAT, "Sum", 42), file.components)
        self.assertIn((WIRELESS_OUT, "Offset", [[3, 2, 2, 0]]), file.components)

    def test_every_example_copies_to_the_same_bytes(self):
        """Nothing in it runs meanwhile, so nothing changes."""
        for example in EXAMPLE.parent.glob("*.vlm"):
            with self.subTest(example.name):
                self.assertEqual(workbench("copy", example, self.folder / "copy.vlm").returncode, 0)
                self.assertEqual((self.folder / "copy.vlm").read_bytes(), example.read_bytes())

    def test_a_dump_shows_links_wireless_links_and_references(self):
        dump = workbench("dump", EXAMPLE).stdout
        self.assertIn('in 0 "In" <- Float from 1 Float "Number" out 0', dump)
        self.assertIn('2 Float "Sum" at 44,4 = "42"', dump)
        self.assertIn('~> Float to 0.2.2.3 WirelessInput "Offset"', dump)
        self.assertIn('=> refers to 0 Module "Outer"', dump)

    def test_a_damaged_file_is_not_copied_over_a_good_one(self):
        damaged, target = self.folder / "damaged.vlm", self.folder / "target.vlm"
        damaged.write_bytes(EXAMPLE.read_bytes()[:-30])
        target.write_bytes(b"precious")
        self.assertEqual(workbench("copy", damaged, target).returncode, 1)
        self.assertEqual(target.read_bytes(), b"precious")


if __name__ == "__main__":
    unittest.main()
