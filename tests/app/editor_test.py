"""What a newcomer does in the editor, with a real pointer and real keys."""

import array
import signal
import subprocess
import time
import unittest
import wave
from contextlib import ExitStack

from desktop import PATIENCE, Desktop, wait_for
from programs import command

PAPER, CARD = 0xA0A4AA, 0x2B2F37
LEFT = 272  # of the paper
SQUARE = 8  # pixels
FILTER, ENVELOPE = (60, 15.3), (60, 45)  # the frames of the example's cards


def steepest(sound):
    """The brighter, the steeper."""
    return max(abs(after - before) for before, after in zip(sound, sound[1:]))


class Component:
    """One on the paper. Its pins are numbered from the top."""

    # Its first input and its first output, in squares from its place.
    PINS = {
        "float": ((0, 1), (12, 1)),
        "int": ((0, 1), (12, 1)),
        "string": ((0, 1), (12, 1)),
        "boolean": ((0, 1), (8, 1)),
        "trigger button": (None, (5, 3)),
        "message box": ((0, 3), (5, 3)),
        "custom dialog": ((0, 3), (5, 3)),
        "int modulus": ((0, 1), (4, 2)),
        "trigger switch": ((0, 1), (4, 1)),
        "note event": ((0, 3), (5, 3)),
        "midi splitter": ((0, 3), (5, 3)),
        "pitch to freq": ((0, 2), (5, 2)),
        "stream multiply": ((0, 1), (4, 2)),
        "poly to mono": ((0, 1), (4, 1)),
        "module input": (None, (7, 1)),
        "module output": ((0, 1), None),
        "knob": (None, (13, 2)),
    }
    OF_A_BOX = (0, 3), (6, 3)

    def __init__(self, name, x, y):
        self.place = x, y
        self.first_input, self.first_output = self.PINS.get(name, self.OF_A_BOX)

    def at(self, x, y):
        return self.place[0] + x, self.place[1] + y

    def input(self, number=0):
        x, y = self.first_input
        return self.at(x, y + 2 * number)

    def output(self):
        return self.at(*self.first_output)


class Editor(unittest.TestCase):
    def setUp(self):
        cleanups = ExitStack()
        self.addCleanup(cleanups.close)
        self.desktop = cleanups.enter_context(Desktop())
        self.desktop.environment["XDG_CONFIG_HOME"] = str(self.desktop.folder)
        self.file = self.desktop.folder / "first.vlm"

    # Hands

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

    def point(self, at, *then):
        x, y = at
        self.desktop.do("mousemove", round(LEFT + SQUARE * x), round(self.top + SQUARE * y), *then)

    def click(self, at):
        self.point(at, "click", 1)

    def drag(self, start, end):
        self.point(start, "mousedown", 1)
        self.point(end, "mouseup", 1)

    def keys(self, *names):
        self.desktop.do("key", *names)

    def type(self, text):
        self.desktop.do("type", text)

    def place(self, name, x, y):
        self.point((x, y), "key", "ctrl+f")
        self.type(name + "\r")
        return self.landed(Component(name, x, y))

    def landed(self, component):
        """It lands where the pointer is once the editor has read the keys, so the pointer stays until it is there."""
        x, y = component.output() if component.first_output else component.at(6, 1)
        wait_for(lambda: self.desktop.pixels(LEFT + SQUARE * x, self.top + SQUARE * y, 1, 1) != [[PAPER]])
        return component

    def link(self, source, target, number=0):
        self.drag(source.output(), target.input(number))

    def link_in_a_row(self, *components):
        for source, target in zip(components, components[1:]):
            self.link(source, target)

    def turn_down(self, knob, squares):
        x, y = knob.at(7, 5)
        self.drag((x, y), (x, y + squares))

    # Files

    def choose(self, file, question):
        self.focus(question)
        self.type(f'"{file}"\r')  # the quotes keep away a list of completions, which would take the Return

    def save_as(self, title):
        self.choose(self.file, "Save As")
        self.focus(title)

    def saved(self):
        """The file's bytes, once the editor has written it anew."""
        self.file.unlink()
        self.keys("ctrl+s")
        wait_for(self.file.exists)
        return self.file.read_bytes()

    def workbench(self, *arguments):
        answer = subprocess.run(command("workbench", *arguments), capture_output=True, text=True)
        self.assertEqual(answer.returncode, 0, answer.stderr)
        return answer.stdout

    # Eyes and ears

    def picture(self):
        self.point((-5, -3), "key", "Escape")
        return self.desktop.pixels(LEFT, self.top, 740, 600)

    def settled_picture(self):
        """A save answers only after the keys before it, and by a second one their painting is done too."""
        self.picture()
        self.saved()
        self.saved()
        return self.desktop.pixels(LEFT, self.top, 740, 600)

    def chord(self):
        """A MIDI file with four notes that last."""
        keys = b"".join(bytes([0, 0x90, note, 100]) for note in (60, 64, 67, 72))
        events = keys + bytes.fromhex("87 40 B0 7B 00  00 FF 2F 00")
        file = self.desktop.folder / "chord.mid"
        file.write_bytes(b"MThd" + bytes.fromhex("00000006 0000 0001 01E0")
                         + b"MTrk" + len(events).to_bytes(4, "big") + events)
        return file

    def sound(self, *options):
        """The left channel of what the file plays in a second, from -1 to 1."""
        recording = self.desktop.folder / "sound.wav"
        self.workbench("render", self.file, "--seconds", "1", "--format", "int16", *options, "-o", recording)
        with wave.open(str(recording)) as file:
            samples = array.array("h", file.readframes(file.getnframes()))
            return [sample / 0x8000 for sample in samples[:: file.getnchannels()]]

    # Stories

    def test_a_first_patch(self):
        editor = self.start("Untitled")
        self.keys("ctrl+s")
        self.save_as("first - Velomander")
        empty = self.saved()

        note = self.place("float", 6, 12)
        frequency = self.place("pitch to freq", 26, 11)
        sine = self.place("sine", 40, 10)
        output = self.place("module output", 60, 12)
        self.link_in_a_row(note, frequency, sine, output)
        self.click(note.at(3, 1))
        self.type("57")
        self.saved()  # in the middle of typing
        sound = self.sound()
        self.assertAlmostEqual(max(sound), 1, delta=0.01)
        rises = sum(before < 0 <= after for before, after in zip(sound, sound[1:]))
        self.assertAlmostEqual(rises, 220, delta=1)

        # A quarter as loud, by a line of code.
        code = self.place("code", 45, 24)
        self.click(code.at(5, 10))
        self.type("streamin a; streamout b; b = a / 4;")
        self.keys("Escape")
        self.point((53, 13), "click", 1, "key", "Delete")
        self.drag(sine.output(), code.at(0, 10))
        self.drag(output.input(), code.at(22, 3))
        self.keys("ctrl+a", "ctrl+g", "Return", "BackSpace")
        built, picture = self.saved(), self.settled_picture()
        self.assertAlmostEqual(max(self.sound()), 0.25, delta=0.01)

        self.keys(*["ctrl+z"] * 20)
        self.assertEqual(self.saved(), empty)
        self.keys(*["ctrl+y"] * 20)
        self.assertEqual(self.saved(), built)
        self.keys("ctrl+q")
        self.assertEqual(editor.wait(PATIENCE), 0)
        opened = self.file.rename(self.desktop.folder / "second.vlm")
        editor = self.start("Untitled")
        self.keys("ctrl+o")
        self.choose(opened, "Open")
        self.focus("second - Velomander")
        self.keys("ctrl+q")
        self.assertEqual(editor.wait(PATIENCE), 0)
        self.start("Untitled")
        self.keys("alt+f", "1")  # the file that was used last
        self.focus("second - Velomander")
        wait_for(lambda: self.picture() == picture)

    def test_a_synth_with_three_knobs(self):
        self.start("Untitled")
        self.keys("alt+f", "x")
        self.choose("synth.vlm", "Open an Example")
        self.focus("Copy of Velomander Poly - Velomander")
        self.keys("ctrl+s")  # it is a copy, which has no place yet
        self.focus("Save As")
        self.keys("Escape")

        self.start("Untitled")
        self.keys("ctrl+s")
        self.save_as("first - Velomander")

        keys = self.place("module input", 2, 20)
        voices = self.place("midi to voices", 14, 18)
        notes = self.place("voices to poly", 26, 18)
        saw = self.place("sawtooth", 38, 18)
        low_pass = self.place("biquad filter", 50, 18)
        loudness = self.place("stream multiply", 64, 19)
        mixed = self.place("poly to mono", 74, 20)
        speaker = self.place("module output", 84, 20)
        self.link_in_a_row(keys, voices, notes, saw, low_pass, loudness, mixed, speaker)
        envelope = self.place("adsr", 50, 36)
        self.link(envelope, loudness, 1)

        # The knobs come from the example, with their names.
        knobs = [Component("knob", x, 52) for x in (4, 22, 40)]
        for knob, card, frame, target, number in (
            (knobs[0], FILTER, 20, low_pass, 1),
            (knobs[1], FILTER, 39, low_pass, 2),
            (knobs[2], ENVELOPE, 43.5, envelope, 2),  # that card is shown smaller
        ):
            self.focus("Copy of Velomander Poly - Velomander")
            self.point(card, "click", "--repeat", 2, "--delay", 1, 1)
            self.click((4.7, frame))
            self.keys("ctrl+c", "BackSpace")
            self.focus("first* - Velomander")
            self.point(knob.place, "key", "ctrl+v")
            self.link(self.landed(knob), target, number)
        self.turn_down(knobs[2], 10)
        bright = self.saved()
        sound = self.sound("--midi", self.chord())
        self.assertLess(max(sound), 0.9)
        self.assertGreater(steepest(sound), 0.02)

        self.turn_down(knobs[0], 14)
        self.focus("first* - Velomander")
        self.saved()
        self.assertLess(steepest(self.sound("--midi", self.chord())), 0.01)
        self.keys("ctrl+z")
        self.assertEqual(self.saved(), bright)

    def test_a_drum_machine(self):
        self.start("Untitled")
        self.keys("ctrl+s")
        self.file = self.desktop.folder / "Drums 1.2.vlm"
        self.file.write_text("an older one")
        self.choose(self.file.with_suffix(""), "Save As")
        self.focus("Velomander")  # asks about it
        self.keys("Return")
        self.focus("Drums 1.2 - Velomander")

        def link_number(number, x, y, target, pin):
            box = self.place("int", x, y)
            self.click(box.at(3, 1))
            self.type(f"{number}\r")
            self.link(box, target, pin)

        timer = self.place("timer", 16, 2)
        counter = self.place("counter", 27, 2)
        modulus = self.place("int modulus", 37, 4)
        selector = self.place("selector", 57, 2)
        self.link_in_a_row(timer, counter, modulus, selector)
        link_number(125, 1, 4, timer, 0)
        link_number(16, 22, 14, modulus, 1)
        keys = self.place("module input", 1, 14)
        button = self.place("midi splitter", 10, 12)  # pressed by the keys
        self.link(keys, button)
        self.link(button, timer, 1)
        self.link(button, counter, 1)
        for step in range(6):  # the others would be silent
            box = self.place("boolean", 44, 9 + 3 * step)
            if step in (0, 4):
                self.click(box.at(4, 1))
            self.link(box, selector, step + 1)

        switch = self.place("trigger switch", 68, 3)
        self.link(timer, switch)
        self.link(button, switch)
        self.link(selector, switch, 1)
        note = self.place("note event", 78, 2)
        self.link(switch, note, 4)
        for pin, number in enumerate((36, 100, 100), 1):
            link_number(number, 66, 14 + 4 * pin, note, pin)
        voices = self.place("midi to voices", 66, 36)
        notes = self.place("voices to poly", 78, 36)
        sine = self.place("sine", 2, 62)
        loudness = self.place("stream multiply", 16, 64)
        mixed = self.place("poly to mono", 24, 65)
        speaker = self.place("module output", 32, 65)
        self.link_in_a_row(note, voices, notes, sine, loudness, mixed, speaker)
        envelope = self.place("adsr", 16, 42)
        link_number(9000, 1, 46, envelope, 1)
        self.link(envelope, loudness, 1)
        self.saved()

        sound = self.sound("--midi", self.chord())
        starts = [sound[int(44100 * step / 8) + 200:][:1500] for step in range(8)]
        self.assertEqual([step for step, start in enumerate(starts) if max(start) > 0.6], [0, 4])

    def test_a_plugins_window_that_was_closed_shows_the_plugin_again(self):
        self.desktop.environment["HOME"] = str(self.desktop.folder)
        plugins = self.desktop.folder / ".vst"
        plugins.mkdir()
        self.workbench("export", "examples/echo.vlm", "--plugin", "-o", plugins / "echo.so")
        self.start("Untitled")
        plugin = self.place("vst plugin", 70, 60)
        self.click(plugin.at(5, 4))
        self.focus("Choose a plug-in")
        self.type("echo\r")
        for _ in range(2):
            window = self.focus(r"echo\.so")
            wait_for(lambda: self.desktop.pixels(32, 276, 1, 1), [[CARD]])
            self.desktop.close_window(window)
            wait_for(lambda: self.desktop.do("search", "--onlyvisible", "--name", r"^echo\.so$"), "")
            self.focus("Untitled* - Velomander")
            self.click(plugin.at(5, 4))

    def test_closing_asks_about_changes_and_a_failed_save_keeps_them(self):
        editor = self.start("Untitled")
        self.place("sine", 30, 10)
        self.focus("Untitled* - Velomander")

        for close in (lambda: self.desktop.close_window(self.window), editor.terminate):
            close()
            self.focus("Velomander")
            self.keys("Escape")
            self.focus("Untitled* - Velomander")

        self.file = self.desktop.folder / "gone" / "first.vlm"
        self.file.parent.mkdir()
        self.keys("ctrl+s")
        self.save_as("first - Velomander")
        self.file.write_bytes(b"by another program")
        self.keys("ctrl+s")
        self.focus("Velomander")
        self.keys("Escape")
        self.focus("first - Velomander")
        self.assertEqual(self.file.read_bytes(), b"by another program")
        self.file.unlink()
        self.file.parent.rmdir()
        self.place("float", 6, 11)
        self.focus("first* - Velomander")
        self.desktop.close_window(self.window)
        question = self.focus("Velomander")
        self.keys("Return")
        wait_for(lambda: self.desktop.find_window("Velomander") != question)
        self.assertEqual(self.desktop.window_below(self.desktop.find_window("Velomander")), self.window)
        self.focus("first* - Velomander")
        self.place("int", 6, 20)  # the message waits
        self.assertIsNone(editor.poll())

    def test_what_an_answer_sets_off_and_what_is_done_in_a_dialog_can_be_undone(self):
        self.start("Untitled")
        button = self.place("trigger button", 2, 4)
        question = self.place("message box", 14, 4)
        self.link_in_a_row(button, question, self.place("counter", 26, 4))
        dialog = self.place("custom dialog", 14, 18)
        self.link(button, dialog, 3)
        mouse = self.place("mouse area", 26, 18)
        drag = self.place("x drag accumulate", 38, 18)
        self.link_in_a_row(dialog, mouse, drag)
        self.drag(drag.at(5, 11), self.place("counter", 50, 26).input())
        area = self.place("string", 6, 34)
        self.link(area, mouse, 1)
        self.click(area.at(3, 1))
        self.type("0,0,60,40\r")
        self.keys("ctrl+s")
        self.save_as("first - Velomander")

        self.click(button.at(2, 3))
        self.focus("Velomander")
        self.keys("Return")
        self.focus("Custom Dialog")
        self.desktop.do("mousemove", 100, 100, "click", 1, "key", "Escape")
        self.focus("first* - Velomander")
        self.keys("ctrl+z", "ctrl+z")
        self.focus("first - Velomander")

    def test_typing_goes_on_behind_a_message(self):
        def corner():
            return self.desktop.pixels(0, 0, 100, 50)

        self.start("Untitled")
        self.file = self.desktop.folder / "gone" / "first.vlm"
        self.file.parent.mkdir()
        self.keys("ctrl+s")
        self.save_as("first - Velomander")
        self.file.unlink()
        self.file.parent.rmdir()
        code = self.place("code", 30, 20)
        self.click(code.at(5, 10))
        self.type("streamin a;")
        window = corner()
        self.keys("ctrl+s")
        message = self.desktop.find_window("Velomander")
        self.assertFalse(self.desktop.asks_for_keyboard(message))
        self.type(" streamout b;")
        self.desktop.do("windowraise", self.window)
        wait_for(corner, window)
        self.keys("ctrl+s")
        wait_for(lambda: corner() != window)
        self.file.parent.mkdir()
        self.keys("ctrl+s")
        wait_for(self.file.exists)
        self.assertIn('"streamin a; streamout b;"', self.workbench("dump", self.file))

    def test_a_key_that_is_held_acts_only_where_it_went_down(self):
        def hold(key, meanwhile=lambda: None):
            self.desktop.do("keydown", key)
            meanwhile()
            time.sleep(1)  # long enough for it to repeat
            self.desktop.do("keyup", key)

        editor = self.start("Untitled")
        text = self.place("text box", 6, 12)
        self.click(text.at(3, 2))
        self.type("Hello")
        self.desktop.do("keydown", "ctrl", "keydown", "s")
        question = self.focus("Save As")
        editor.send_signal(signal.SIGSTOP)  # as if it were busy
        self.desktop.do("windowfocus", self.window, "keyup", "s", "keyup", "ctrl", "windowfocus", question)
        self.type(f'"{self.file}"')  # with the s that went up behind the dialog
        editor.send_signal(signal.SIGCONT)
        hold("Return", lambda: self.focus("first - Velomander"))
        self.keys("Escape")
        hold("b", lambda: self.click(text.at(3, 2)))
        self.keys("End", "b")
        self.point((6, 40), "key", "ctrl+f")
        self.type("module")
        editor.send_signal(signal.SIGSTOP)
        hold("Return")
        editor.send_signal(signal.SIGCONT)
        self.saved()
        self.desktop.do("windowfocus", 0)  # as if another program had the keyboard
        hold("Return", lambda: self.desktop.do("windowfocus", self.window))
        self.place("sine", 40, 30)  # beside the module, and not inside it
        hold("x", lambda: self.desktop.do("keydown", "ctrl"))  # which would cut it
        self.desktop.do("keyup", "ctrl")
        self.saved()
        dump = self.workbench("dump", self.file)
        self.assertIn('"Hellob"', dump)
        self.assertIn("2 Sine", dump)

        self.keys("ctrl+shift+s")
        self.focus("Save As")
        self.keys("End", "x")
        hold("BackSpace", lambda: time.sleep(2))  # on past the name that is known, where a list of completions opens
        self.type("f")
        time.sleep(1)  # the list opens again
        hold("z")  # which closes it
        self.type("\r")
        self.focus("fzz+ - Velomander")

    def test_a_search_goes_on_while_its_results_are_scrolled(self):
        self.start("Untitled")
        self.keys("ctrl+f")
        self.type("si")
        self.desktop.do("mousemove", LEFT // 2, 400, "click", 5)
        self.type("ne\r")
        self.focus("Untitled* - Velomander")  # as something was placed

    def test_the_next_editor_offers_what_a_killed_one_had_not_saved(self):
        killed = self.start("Untitled")
        self.place("sine", 30, 10)
        wait_for(lambda: len([*self.desktop.folder.rglob("unsaved.vlm")]), 1)
        self.start("Untitled").terminate()  # that one belongs to a living program
        killed.kill()
        killed.wait()

        asking = self.desktop.start("velomander")
        self.focus("Velomander")
        asking.terminate()
        self.assertEqual(asking.wait(PATIENCE), 0)
        self.desktop.start("velomander")
        for _answer in ("Recover", "Start"):
            self.focus("Velomander")
            self.keys("Return")
            self.focus("Untitled* - Velomander")
        self.keys("ctrl+s")
        self.save_as("first - Velomander")
        self.assertIn("Sine", self.workbench("dump", self.file))


if __name__ == "__main__":
    unittest.main()
