"""The editor on a desktop, worked with a real pointer and real keys."""

import subprocess
import unittest
from contextlib import ExitStack

from desktop import PATIENCE, Desktop, wait_for
from programs import command

PAPER = 0xA0A4AA
LEFT = 272  # of the paper


class Editor(unittest.TestCase):
    def setUp(self):
        cleanups = ExitStack()
        self.addCleanup(cleanups.close)
        self.desktop = cleanups.enter_context(Desktop())
        self.desktop.environment["XDG_CONFIG_HOME"] = str(self.desktop.folder)
        self.file = self.desktop.folder / "first.vlm"

    def focus(self, title):
        window = self.desktop.find_window(title.replace("*", r"\*"))
        self.desktop.do("windowraise", window, "windowfocus", "--sync", window)
        return window

    def start(self, name, *arguments):
        program = self.desktop.start("velomander", *arguments)
        self.window = self.focus(f"{name} - Velomander")
        wait_for(lambda: [PAPER] in self.desktop.pixels(LEFT + 3, 0, 1, 100))
        self.top = self.desktop.pixels(LEFT + 3, 0, 1, 100).index([PAPER])
        return program

    def point(self, x, y, *then):
        """At a square of the grid."""
        self.desktop.do("mousemove", round(LEFT + 8 * x), round(self.top + 8 * y), *then)

    def drag(self, start, end):
        self.point(*start, "mousedown", 1)
        self.point(*end, "mouseup", 1)

    def keys(self, *names):
        self.desktop.do("key", *names)

    def enter(self, text):
        self.desktop.do("type", text)
        self.keys("Return")

    def place(self, name, x, y):
        self.point(x, y, "key", "ctrl+f")
        self.enter(name)

    def save_as(self, title):
        self.focus("Save As")
        self.enter(self.file)
        self.focus(title)

    def workbench(self, *arguments):
        return subprocess.run(command("workbench", *arguments), check=True, capture_output=True, text=True).stdout

    def saved(self):
        """The file's bytes, once the editor has written it anew."""
        self.file.unlink()
        self.keys("ctrl+s")
        wait_for(self.file.exists)
        return self.file.read_bytes()

    def picture(self):
        self.point(-5, -3, "key", "Escape")
        return self.desktop.pixels(LEFT, self.top, 740, 600)

    def settled_picture(self):
        """A save answers only after the keys before it, and by a second one their painting is done too."""
        self.picture()
        self.saved()
        self.saved()
        return self.desktop.pixels(LEFT, self.top, 740, 600)

    def listen(self, what):
        """For a run with a sound card."""

    def test_a_first_patch_is_built_undone_redone_saved_and_opened(self):
        self.start("Velomander Poly", "--demo", "examples/synth.vlm")
        self.point(60, 15.3, "click", "--repeat", 2, "--delay", 1, 1)  # the frame of Filter
        self.point(4.7, 20, "click", 1, "key", "ctrl+c", "ctrl+x")  # and of its first knob
        self.focus("Velomander Poly* - Velomander")

        editor = self.start("Untitled")
        self.keys("ctrl+s")
        self.save_as("first - Velomander")
        empty = self.saved()
        self.place("osc", 30, 10)
        self.place("float", 6, 11)
        self.place("output", 80, 11)
        self.drag((18, 12), (30, 13))
        self.drag((36, 13), (80, 12))
        self.point(10, 12, "click", 1)
        self.enter("0.02")
        self.listen("0.02")

        self.place("code", 45, 20)
        self.point(50, 30, "click", 1, "type", "streamin a; streamout b; b = a / 4;")
        self.keys("Escape")
        self.point(60, 12.45, "click", 1, "key", "Delete")
        self.drag((36, 13), (45, 30))
        self.drag((80, 12), (67, 23))
        self.listen("a quarter")
        self.drag((26, 5), (72, 45))
        self.keys("ctrl+g", "Return", "BackSpace")
        self.listen("in a module")

        self.point(8, 30, "key", "ctrl+v")
        self.drag((21, 34), (36, 12))
        self.listen("with the knob")
        self.drag((14, 36), (14, 42))
        self.listen("turned down")
        self.keys("ctrl+e")
        self.listen("laying out")
        self.drag((29, 46), (39, 42))
        self.listen("laid out")
        self.keys("ctrl+e")

        built, picture = self.saved(), self.settled_picture()
        outline = self.workbench("dump", self.file)
        for part in ("Sine", "Code", '"Cutoff"', "Output"):
            self.assertIn(part, outline)
        self.keys(*["ctrl+z"] * 20)
        self.assertEqual(self.saved(), empty)
        self.listen("undone")
        self.keys(*["ctrl+y"] * 20)
        self.assertEqual(self.saved(), built)
        self.listen("redone")

        self.keys("ctrl+q")
        self.assertEqual(editor.wait(PATIENCE), 0)
        self.start("first", self.file)
        wait_for(lambda: self.picture() == picture)
        self.listen("opened")

    def test_closing_asks_about_changes_and_a_failed_save_keeps_them(self):
        editor = self.start("Untitled")
        self.place("sine", 30, 10)
        self.focus("Untitled* - Velomander")

        self.desktop.close_window(self.window)
        self.focus("Velomander")
        self.keys("Escape")
        self.focus("Untitled* - Velomander")

        self.file = self.desktop.folder / "gone" / "first.vlm"
        self.file.parent.mkdir()
        self.keys("ctrl+s")
        self.save_as("first - Velomander")
        self.file.unlink()
        self.file.parent.rmdir()
        self.place("float", 6, 11)
        self.focus("first* - Velomander")
        self.desktop.close_window(self.window)
        question = self.focus("Velomander")
        self.keys("Return")
        wait_for(lambda: self.desktop.find_window("Velomander") != question)
        self.assertIsNone(editor.poll())


if __name__ == "__main__":
    unittest.main()
