"""The player on a desktop, worked with a real pointer and real keys."""

import shutil
import signal
import subprocess
import time
import unittest
import zipfile
from contextlib import ExitStack

from desktop import PATIENCE, Desktop, wait_for
from programs import command

# Of examples/fader.cpp, in pixels at 100 %. Its cap moves half as far as the mouse.
WIDTH, HEIGHT = 384, 224
TRACK_X, CAP_TOP, HIGHEST_CAP_TOP = 192, 96, 24
CAP, BACKGROUND = 0xFFB02E, 0x22252B


class OnDesktop(unittest.TestCase):
    def setUp(self):
        cleanups = ExitStack()
        self.addCleanup(cleanups.close)
        self.desktop = cleanups.enter_context(Desktop())

    def assert_ends(self, program, exit_code=0):
        output, _ = program.communicate(timeout=PATIENCE)
        self.assertEqual(program.returncode, exit_code, output)
        return output


class Fader(OnDesktop):
    def setUp(self):
        super().setUp()
        self.desktop.do("mousemove", 900, 700)
        self.file = shutil.copy("examples/fader.vlm", self.desktop.folder)
        self.start()

    def start(self):
        self.player = self.desktop.start("velomander", "--play", self.file)
        self.window = self.desktop.find_window("Fader")
        wait_for(lambda: self.desktop.pixels(TRACK_X - 100, HEIGHT, 1, 1), [[BACKGROUND]])
        self.panel_top = self.desktop.geometry(self.window)[3] - HEIGHT  # below the menu bar

    def cap_top(self, zoom=1):
        # Beside the pointer; the cap's own first row is only half covered.
        column = self.desktop.pixels((TRACK_X - 16) * zoom, self.panel_top, 1, HEIGHT * zoom)
        return column.index([CAP]) - 1 if [CAP] in column else None

    def pointer_shows_on_background(self):
        x, y = self.desktop.pointer()
        return any(pixel != BACKGROUND for row in self.desktop.pixels(x, y, 12, 12) for pixel in row)

    def press_cap(self):
        press = TRACK_X, self.panel_top + CAP_TOP + 8
        self.desktop.do("mousemove", *press, "mousedown", 1)
        return press

    def test_a_drag_moves_the_value_and_gives_the_pointer_back(self):
        wait_for(self.cap_top, CAP_TOP)
        self.desktop.do("mousemove", 60, 100, "mousedown", 1, "mousemove", 60, 150, "mouseup", 1)  # beside the control
        wait_for(self.pointer_shows_on_background)

        x, y = self.press_cap()
        self.desktop.do("mousemove", x - 100, y + 50)
        wait_for(self.cap_top, CAP_TOP + 25)
        wait_for(self.pointer_shows_on_background, False)

        self.desktop.do("mouseup", 1)
        wait_for(self.desktop.pointer, (x, y))
        self.desktop.do("mousemove", 60, 100)
        wait_for(self.pointer_shows_on_background)
        self.assertEqual(self.cap_top(), CAP_TOP + 25)

    def test_a_drag_goes_on_past_the_edge_of_the_screen_without_a_jump(self):
        x, y = self.press_cap()
        self.desktop.push_mouse(0, -10)
        wait_for(self.cap_top, CAP_TOP - 5)
        self.desktop.push_mouse(0, 2 - y)
        beyond = CAP_TOP - (y + 8) // 2
        wait_for(self.cap_top, beyond)
        self.desktop.push_mouse(0, 40)
        wait_for(self.cap_top, beyond + 20)
        self.desktop.do("mousemove_relative", "--", 0, -40)  # by another mouse
        wait_for(self.cap_top, beyond)

        # A busy program hears later how far the mouse went until the release.
        self.player.send_signal(signal.SIGSTOP)
        self.desktop.push_mouse(0, -4)
        self.desktop.do("mouseup", 1)
        self.desktop.push_mouse(0, 100)
        self.player.send_signal(signal.SIGCONT)
        wait_for(self.desktop.pointer, (x, y))
        wait_for(self.cap_top, beyond - 2)

        # A remote desktop's pointer stays at the edge, as a virtual machine's does. It may take over from a mouse.
        self.desktop.do("mousedown", 1)
        self.desktop.push_mouse(0, 2)
        wait_for(self.cap_top, beyond - 1)
        self.desktop.place_mouse(x, 0)
        wait_for(self.cap_top, HIGHEST_CAP_TOP)
        self.desktop.place_mouse(x, y)
        wait_for(self.cap_top, beyond - 2)

    def test_zoom_and_full_screen(self):
        def size():
            return self.desktop.geometry(self.window)[2:]

        self.desktop.do("mousemove", 20, 100, "key", "alt+z")
        wait_for(lambda: len(self.desktop.do("search", "--onlyvisible", "--pid", self.player.pid).split()), 2)
        self.desktop.do("key", *["Down"] * 7, "Return")  # from 25 % to 200 %
        zoomed = 2 * WIDTH, self.panel_top + 2 * HEIGHT
        wait_for(size, zoomed)
        wait_for(lambda: self.cap_top(zoom=2), 2 * CAP_TOP)

        self.desktop.do("key", "F11")
        wait_for(size, (Desktop.WIDTH, Desktop.HEIGHT))
        self.desktop.do("key", "Escape")
        wait_for(size, zoomed)

    def test_a_signal_ends_it_in_order(self):
        self.player.terminate()
        self.assert_ends(self.player)

    def test_closing_in_the_middle_of_a_drag_lets_go_and_asks_whether_to_save(self):
        x, y = self.press_cap()
        self.desktop.do("keydown", "q", "mousemove", x, y + 20)
        wait_for(self.cap_top, CAP_TOP + 10)
        self.desktop.close_window(self.window)
        question = self.desktop.find_window("Velomander")
        self.assertEqual(self.desktop.pointer(), (x, y))
        self.desktop.do("keyup", "q", "windowfocus", "--sync", question, "key", "Return")
        self.assert_ends(self.player)
        self.start()
        wait_for(self.cap_top, CAP_TOP + 10)
        self.desktop.do("key", "ctrl+q")
        self.assert_ends(self.player)


class Synth(OnDesktop):
    def test_a_held_key_is_one_note_until_a_menu_takes_the_keyboard(self):
        black, amber = 0x2A2E35, 0xE6A02F

        def key():
            return self.desktop.pixels(375, 355, 1, 1)[0][0]

        def menu_is_open():
            return len(self.desktop.do("search", "--onlyvisible", "--pid", player.pid).split()) == 2

        player = self.desktop.start("velomander", "--play", "examples/synth.vlm")
        self.desktop.find_window("Velomander Poly")
        wait_for(key, black)
        self.desktop.do("mousemove", 5, 100, "keydown", "s")
        wait_for(key, amber)
        self.desktop.do("key", "alt")  # a slip of the thumb
        self.desktop.do("keyup", "s")
        wait_for(key, black)
        self.desktop.do("keydown", "s")
        wait_for(key, amber)
        for _ in range(100):  # long enough for the key to repeat
            time.sleep(0.02)
            self.assertEqual(key(), amber)
        player.send_signal(signal.SIGSTOP)  # as if it were busy
        self.desktop.do("mousemove", 236, 12, "click", 1)  # Zoom, which has an S of its own
        time.sleep(0.3)
        player.send_signal(signal.SIGCONT)
        wait_for(key, black)
        wait_for(menu_is_open)
        time.sleep(0.3)
        self.assertTrue(menu_is_open())
        self.desktop.do("keyup", "s", "key", "s")
        wait_for(menu_is_open, False)


class Sequencer(OnDesktop):
    def test_what_only_the_clock_has_changed_is_not_worth_saving(self):
        player = self.desktop.start("velomander", "--play", "examples/sequencer.vlm")
        window = self.desktop.find_window("Velomander Steps")
        time.sleep(1)  # for a few of them
        self.desktop.close_window(window)
        self.assert_ends(player)


class Starting(OnDesktop):
    def append(self, module_file):
        instrument = self.desktop.folder / "instrument"
        subprocess.run(command("workbench", "export", module_file, "--program", "-o", instrument), check=True)
        return instrument

    def test_an_appended_file_gives_title_and_full_screen(self):
        stream = bytearray(zipfile.ZipFile("examples/fader.vlm").read("schematic.vlm"))
        stream[14] |= 1  # the header's flag for full screen
        (self.desktop.folder / "full.vlm").write_bytes(stream)

        self.desktop.start(self.append(self.desktop.folder / "full.vlm"))
        window = self.desktop.find_window("Fader")
        wait_for(lambda: self.desktop.geometry(window), (0, 0, Desktop.WIDTH, Desktop.HEIGHT))

    def test_a_panel_wider_than_the_screen_opens_smaller(self):
        stream = zipfile.ZipFile("examples/fader.vlm").read("schematic.vlm")
        (self.desktop.folder / "wide.vlm").write_bytes((4 * Desktop.WIDTH).to_bytes(4, "little") + stream[4:])
        self.desktop.start("velomander", "--play", self.desktop.folder / "wide.vlm")
        _, _, width, height = self.desktop.geometry(self.desktop.find_window("Fader"))
        self.assertAlmostEqual(width, Desktop.WIDTH, delta=4)
        self.assertLess(height, HEIGHT)

    def test_a_scaled_display_scales_the_panel_and_not_only_its_menus(self):
        self.desktop.set_resolution(192)
        self.desktop.start("velomander", "--play", "examples/fader.vlm")
        _, _, width, _ = self.desktop.geometry(self.desktop.find_window("Fader"))
        self.assertEqual(width, 2 * WIDTH)

    def test_a_file_that_fails_half_way_leaves_only_the_message(self):
        stream = zipfile.ZipFile("examples/fader.vlm").read("schematic.vlm")
        (self.desktop.folder / "cut.vlm").write_bytes(stream[: len(stream) // 2])

        program = self.desktop.start("velomander", "--play", self.desktop.folder / "cut.vlm")
        self.desktop.close_window(self.desktop.find_window("Velomander"))
        self.assertRegex(self.assert_ends(program, exit_code=1), "cut.vlm: .*end")


if __name__ == "__main__":
    unittest.main()
