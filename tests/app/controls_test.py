"""The controls of examples/sign.cpp in the player, worked with a real pointer and real keys."""

import unittest
from contextlib import ExitStack

from desktop import Desktop, wait_for

# In pixels of the panel at 100 %.
HEIGHT = 320
SIGN, FILE_NAME = (24, 24, 464, 120), (340, 242, 150, 16)
WORDS, FACE, SIZE, INK, FILE, ABOUT = (300, 178), (150, 214), (400, 214), (150, 250), (400, 250), (450, 292)
BESIDE_LIST = 496, 230, 14, 100
AMBER, WELL, CARD, GREY = 0xFFB02E, 0x101216, 0x2B2F37, 0x808080


class Sign(unittest.TestCase):
    def setUp(self):
        cleanups = ExitStack()
        self.addCleanup(cleanups.close)
        self.desktop = cleanups.enter_context(Desktop())
        self.player = self.desktop.start("velomander", "--play", "examples/sign.vlm")
        window = self.desktop.find_window("Sign")
        wait_for(lambda: self.desktop.pixels(8, HEIGHT + 8, 1, 1), [[CARD]])  # loaded, and pushed down by the menu bar
        self.top = self.desktop.geometry(window)[3] - HEIGHT
        wait_for(lambda: self.letters() > 0)

    def pixels(self, x, y, width, height):
        return [pixel for row in self.desktop.pixels(x, self.top + y, width, height) for pixel in row]

    def letters(self, colour=AMBER):
        """How much of the sign they cover."""
        return self.pixels(*SIGN).count(colour)

    def click(self, x, y):
        self.desktop.do("mousemove", x, self.top + y, "click", 1)

    def answer(self, title, *actions):
        dialog = self.desktop.find_window(title)
        self.desktop.do("windowfocus", "--sync", dialog, "mousemove", "--window", dialog, 4, 4, *actions)

    def test_an_edit_box_a_nested_menu_and_a_list(self):
        self.click(*WORDS)
        self.desktop.do("key", "BackSpace")
        wait_for(self.letters, 0)
        self.desktop.do("key", "shift+h", "Return")
        wait_for(lambda: self.letters() > 0)

        plain = self.letters()
        self.click(*FACE)
        self.desktop.do("key", "Down", "Down", "Right", "Down", "Return")
        wait_for(lambda: 0 < self.letters() < plain)  # a typewriter's are thin

        thin = self.letters()
        self.click(*SIZE)
        wait_for(lambda: GREY in self.pixels(*BESIDE_LIST))  # its rows are as wide as the field
        self.click(SIZE[0], SIZE[1] + 8 * 20)  # the last of the rows in sight
        wait_for(lambda: self.letters() > 1.5 * thin)

    def test_the_dialogs(self):
        self.click(*INK)
        self.answer("Select Color", "key", "alt+h", "ctrl+a", "type", "#0080ff\r")
        wait_for(lambda: self.letters(0x0080FF) > 0)

        self.assertEqual(set(self.pixels(*FILE_NAME)), {WELL})
        self.click(*FILE)
        self.answer("Choose File", "key", "ctrl+a", "type", "tone.vlm\r")
        wait_for(lambda: WELL in self.pixels(*FILE_NAME) and len(set(self.pixels(*FILE_NAME))) > 1)

        for close in (self.desktop.close_window, lambda _: self.answer("About", "key", "Escape")):
            self.click(*ABOUT)
            close(self.desktop.find_window("About"))
            wait_for(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^About$"), "")
        self.click(*INK)
        self.desktop.find_window("Select Color")


if __name__ == "__main__":
    unittest.main()
