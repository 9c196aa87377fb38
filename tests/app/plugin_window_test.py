"""An exported plug-in in a host that shares no code with it: its editor, and its end."""

import ctypes as c
import os
import signal
import struct
import subprocess
import sys
import tempfile
import unittest
from pathlib import Path

from desktop import Desktop, connect_to, wait_for
from programs import command

CALL = c.CFUNCTYPE(c.c_ssize_t, c.c_void_p, c.c_int, c.c_int, c.c_ssize_t, c.c_void_p, c.c_float)
PROCESS = c.CFUNCTYPE(None, c.c_void_p, c.c_void_p, c.c_void_p, c.c_int)
CLOSE, GET_RECT, OPEN_EDITOR, CLOSE_EDITOR, IDLE = 1, 13, 14, 15, 19
SAYS_NOTHING = CALL(lambda *_: 0)

# A program in the place of ours, which claims a million inputs, outputs, programs and parameters, and ends.
LIAR = b"""#!/usr/bin/env python3
import mmap, os, struct
mmap.mmap(4, 0)[108:124] = struct.pack("4i", *[10**6] * 4)
os.write(3, bytes(16))
"""



def asking_schematic():
    """An instrument in which After Load opens a File Dialog."""
    after_load, file_dialog, entrance, exit = 258, 103, 138, 139
    output = exit, struct.pack("<iB", 6, 1)
    records = (after_load, b""), (file_dialog, b""), (entrance, b"\4\1\0"), output, output
    components = b"".join(struct.pack("<HBBx", kind, 4, 4) + record for kind, record in records)
    link = struct.pack("<BhBhBBB", 0, 0, 0, 1, 0, 0, 0)
    header = struct.pack("<8x4sHBi9x", b"VLMH", 104, 0, 1 + len(records))
    return (header + struct.pack("<HfffxBBB", 1, 8, 0, 0, 10, 10, len(records)) + components + struct.pack("<H", 1) + link
            + struct.pack("<ii10x", 6, 6))


class Plugin:
    def __init__(self, path):
        entry = c.CDLL(path).VSTPluginMain
        entry.restype = c.c_void_p
        self.effect = entry(SAYS_NOTHING)

    def function(self, kind, offset):
        return kind(c.c_void_p.from_address(self.effect + offset).value)

    def dispatch(self, opcode, pointer=None):
        return self.function(CALL, 8)(self.effect, opcode, 0, 0, pointer, 0)

    def counts(self):
        """Of programs, parameters, inputs and outputs."""
        return struct.unpack("4i", c.string_at(self.effect + 40, 16))

    def editor_size(self):
        address = c.c_void_p()
        self.dispatch(GET_RECT, c.byref(address))
        top, left, bottom, right = struct.unpack("4h", c.string_at(address, 8))
        return right - left, bottom - top

    def is_instrument(self):
        return bool(c.c_int.from_address(self.effect + 56).value & 1 << 8)

    def sounds(self):
        channel = (c.c_float * 256)()
        self.function(PROCESS, 120)(self.effect, None, (c.c_void_p * 2)(*[c.addressof(channel)] * 2), len(channel))
        return any(channel)


def make_window(display, x, y, width, height):
    x11, connection = connect_to(display)
    window = x11.XCreateSimpleWindow(connection, x11.XDefaultRootWindow(connection), x, y, width, height, 0, 0, 0)
    x11.XMapWindow(connection, window)
    x11.XSync(connection, False)
    return window


def processes_of(plugin):
    def names_it(entry):
        try:
            return b"--plugin\0" + plugin.encode() in (entry / "cmdline").read_bytes()
        except OSError:
            return False

    return [int(entry.name) for entry in Path("/proc").iterdir() if names_it(entry)]


class ExportedExamples(unittest.TestCase):
    @classmethod
    def export(cls, example, folder="examples"):
        file = f"{cls.enterClassContext(tempfile.TemporaryDirectory())}/{example}.so"
        subprocess.run(command("workbench", "export", f"{folder}/{example}.vlm", "--plugin", "-o", file), check=True)
        return file

    @classmethod
    def setUpClass(cls):
        cls.file = cls.export("synth")

    def test_the_editor_opens_in_the_hosts_window_takes_clicks_and_opens_again(self):
        with Desktop() as desktop:
            os.environ["DISPLAY"] = desktop.display
            desktop.set_resolution(192)  # which scales no panel: a host measures its window in pixels
            plugin = Plugin(self.file)
            width, height = plugin.editor_size()
            window = make_window(desktop.display, 20, 100, width, height)
            white_key = 300, 100 + height - 24

            def is_shown():
                return any(map(any, desktop.pixels(20, 100, 200, 200)))

            for _ in range(2):
                plugin.dispatch(OPEN_EDITOR, window)
                wait_for(is_shown)
                self.assertFalse(plugin.sounds())
                desktop.do("mousemove", *white_key, "mousedown", 1)
                wait_for(plugin.sounds)
                plugin.dispatch(CLOSE_EDITOR)  # which lets go of the key
                desktop.do("mouseup", 1)
                wait_for(is_shown, False)
                wait_for(lambda: [plugin.sounds() for _ in range(50)][-1], False)
            plugin.dispatch(CLOSE)
            self.assertEqual(processes_of(self.file), [])

    def test_a_dialog_lies_above_the_hosts_window_and_goes_with_the_editor(self):
        with Desktop() as desktop:
            os.environ["DISPLAY"] = desktop.display
            plugin = Plugin(self.export("sampler"))
            window = make_window(desktop.display, 20, 100, *plugin.editor_size())

            def dialogs():
                return desktop.do("search", "--onlyvisible", "--name", "^Choose File$").split()

            for _ in range(2):
                plugin.dispatch(OPEN_EDITOR, window)
                wait_for(lambda: any(map(any, desktop.pixels(20, 100, 200, 200))))
                desktop.do("mousemove", 170, 360, "click", 1)  # "Open SFZ..."
                wait_for(lambda: len(dialogs()), 1)
                self.assertEqual(desktop.window_below(int(dialogs()[0])), window)
                plugin.dispatch(CLOSE_EDITOR)
                wait_for(dialogs, [])
            plugin.dispatch(CLOSE)

    def test_a_program_that_dies_comes_back_in_its_open_window_and_says_so(self):
        with Desktop() as desktop:
            os.environ["DISPLAY"] = desktop.display
            plugin = Plugin(self.file)
            window = make_window(desktop.display, 20, 100, *plugin.editor_size())

            def is_shown():
                plugin.dispatch(IDLE)
                return any(map(any, desktop.pixels(20, 100, 100, 40)))

            plugin.dispatch(OPEN_EDITOR, window)
            wait_for(is_shown)
            os.kill(processes_of(self.file)[0], signal.SIGKILL)
            wait_for(lambda: any(map(any, desktop.pixels(20, 100, 100, 40))), False)
            wait_for(is_shown)
            self.assertEqual(desktop.window_below(desktop.find_window("Velomander")), window)
            plugin.dispatch(CLOSE)

    def test_a_host_waits_for_no_dialog_while_it_loads_a_plugin(self):
        with Desktop() as desktop:
            os.environ["DISPLAY"] = desktop.display
            (desktop.folder / "asking.vlm").write_bytes(asking_schematic())
            plugin = Plugin(self.export("asking", desktop.folder))
            self.assertIsNotNone(plugin.effect)
            plugin.dispatch(CLOSE)

    def test_a_program_that_lies_about_its_size_harms_no_host(self):
        library = Path(self.file).read_bytes()
        place = library.index(b"The program lies here:") + 24
        liar = Path(self.file).with_name("liar.so")
        liar.write_bytes(library[:place] + struct.pack("2Q", len(library), len(LIAR)) + library[place + 16:] + LIAR)
        plugin = Plugin(str(liar))
        self.assertEqual(plugin.counts(), (9999, 65535, 32, 32))
        channel = (c.c_float * 4096)()
        channels = (c.c_void_p * 32)(*[c.addressof(channel)] * 32)
        plugin.function(PROCESS, 120)(plugin.effect, channels, channels, 4096)
        plugin.dispatch(CLOSE)

    def test_it_is_an_effect_if_the_export_form_says_so(self):
        with Desktop() as desktop:
            desktop.environment |= {"HOME": str(desktop.folder), "XDG_CONFIG_HOME": str(desktop.folder),
                                    "XDG_CURRENT_DESKTOP": "GNOME"}  # where Cancel stands before Export
            desktop.start("velomander", "examples/synth.vlm")
            for title, *keys in (
                ("synth - Velomander", "ctrl+f", *"module", "Return"),
                (r"synth\* - Velomander", "alt+f", "i"),  # with the new module selected, which could be none
                ("Export as a plug-in", "Up", "Tab", "Return"),
            ):
                desktop.do("windowfocus", "--sync", desktop.find_window(title), "key", *keys)
            exported = desktop.folder / ".vst/Velomander Poly.so"
            wait_for(exported.exists)
            plugin = Plugin(exported)
            self.assertFalse(plugin.is_instrument())
            plugin.dispatch(CLOSE)

    def test_a_host_that_is_killed_leaves_no_process(self):
        script = f"import plugin_window_test as test, time; test.Plugin({self.file!r}); print(flush=True); time.sleep(300)"
        with subprocess.Popen([sys.executable, "-B", "-c", script], stdout=subprocess.PIPE, cwd=Path(__file__).parent,
                              env=os.environ | {"DISPLAY": ""}) as host:
            host.stdout.readline()
            self.assertEqual(len(processes_of(self.file)), 1)
            host.kill()
        wait_for(lambda: processes_of(self.file), [])


if __name__ == "__main__":
    unittest.main()
