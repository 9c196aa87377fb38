"""A desktop of a test's own: an X server without a screen, with a real pointer and a real keyboard."""

import ctypes
import os
import struct
import subprocess
import tempfile
import time
from pathlib import Path

from programs import command

PATIENCE = 90  # seconds


def wait_for(look, expected=True):
    """Looks again and again until it sees what is expected."""
    deadline = time.monotonic() + PATIENCE
    while (seen := look()) != expected:
        assert time.monotonic() < deadline, f"Expected {expected!r}, still seeing {seen!r}"
        time.sleep(0.05)


def connect_to(display):
    x11 = ctypes.CDLL("libX11.so.6")
    x11.XOpenDisplay.restype = ctypes.c_void_p
    return x11, ctypes.c_void_p(x11.XOpenDisplay(display.encode()))


class ClientMessage(ctypes.Structure):
    _fields_ = [("type", ctypes.c_int), ("serial", ctypes.c_ulong), ("sent", ctypes.c_int),
                ("display", ctypes.c_void_p), ("window", ctypes.c_ulong), ("message", ctypes.c_ulong),
                ("format", ctypes.c_int), ("data", ctypes.c_long * 24)]


class Desktop:
    WIDTH, HEIGHT = 1024, 768

    def __enter__(self):
        self.scratch = tempfile.TemporaryDirectory()
        self.folder = Path(self.scratch.name)
        self.programs = []
        self.server = subprocess.Popen(
            ["Xvfb", "-displayfd", "1", "-noreset", "-nolisten", "tcp", "-fbdir", self.folder,
             "-screen", "0", f"{self.WIDTH}x{self.HEIGHT}x24"],
            stdout=subprocess.PIPE, stderr=subprocess.DEVNULL, text=True)
        self.display = ":" + self.server.stdout.readline().strip()
        self.environment = os.environ | {"DISPLAY": self.display, "XDG_STATE_HOME": str(self.folder)}
        return self

    def __exit__(self, *_):
        for process in self.programs:
            process.kill()
            process.communicate()
        self.server.terminate()
        self.server.communicate()
        self.scratch.cleanup()

    def set_resolution(self, dots_per_inch):
        """What a desktop with a scaled display tells each program that starts."""
        x11, display = connect_to(self.display)
        root, name, kind = ctypes.c_ulong(x11.XDefaultRootWindow(display)), ctypes.c_ulong(23), ctypes.c_ulong(31)
        text = f"Xft.dpi:\t{dots_per_inch}\n".encode()
        x11.XChangeProperty(display, root, name, kind, 8, 0, text, len(text))
        x11.XCloseDisplay(display)

    def start(self, program, *arguments):
        self.programs.append(subprocess.Popen(command(program, *arguments), env=self.environment, text=True,
                                              stdout=subprocess.PIPE, stderr=subprocess.STDOUT))
        return self.programs[-1]

    def do(self, *words):
        """Runs xdotool, and answers what it printed."""
        return subprocess.run(["xdotool", *map(str, words)], env=self.environment, text=True,
                              capture_output=True).stdout

    def _numbers(self, *words):
        return {name: int(value) for name, value in (line.split("=") for line in self.do(*words).split())}

    def pointer(self):
        place = self._numbers("getmouselocation", "--shell")
        return place["X"], place["Y"]

    def push_mouse(self, dx, dy):
        """Moves the server's own mouse, which says how far it goes."""
        x11, display = connect_to(self.display)
        mouse, way = (ctypes.c_ulong * 3)(6), (ctypes.c_int * 2)(dx, dy)
        ctypes.CDLL("libXtst.so.6").XTestFakeDeviceMotionEvent(display, mouse, True, 0, way, 2, ctypes.c_ulong(0))
        x11.XCloseDisplay(display)

    def place_mouse(self, x, y):
        """Moves another, which says where it is."""
        x11, display = connect_to(self.display)
        ctypes.CDLL("libXtst.so.6").XTestFakeMotionEvent(display, 0, x, y, ctypes.c_ulong(0))
        x11.XCloseDisplay(display)

    def find_window(self, title):
        """Waits for it, and puts it into the top left corner."""

        def search():
            return self.do("search", "--onlyvisible", "--name", f"^{title}$").split()

        wait_for(lambda: len(search()), 1)
        window = int(search()[0])
        self.do("windowmove", window, 0, 0)
        return window

    def geometry(self, window):
        place = self._numbers("getwindowgeometry", "--shell", window)
        return place["X"], place["Y"], place["WIDTH"], place["HEIGHT"]

    def window_below(self, dialog):
        """The one that the desktop is asked to keep it above."""
        x11, connection = connect_to(self.display)
        window = ctypes.c_ulong()
        x11.XGetTransientForHint(connection, ctypes.c_ulong(dialog), ctypes.byref(window))
        return window.value

    def asks_for_keyboard(self, window):
        """A desktop gives it to every window that opens, except to one whose user time is 0."""
        x11, connection = connect_to(self.display)
        name = x11.XInternAtom(connection, b"_NET_WM_USER_TIME", False)
        time, unused = ctypes.POINTER(ctypes.c_ulong)(), ctypes.byref(ctypes.c_ulong())
        x11.XGetWindowProperty(connection, ctypes.c_ulong(window), name, ctypes.c_long(0), ctypes.c_long(1), False,
                               ctypes.c_ulong(0), unused, unused, unused, unused, ctypes.byref(time))
        return not time or time[0] != 0

    def pixels(self, x, y, width, height):
        """Rows of 0xRRGGBB, the pointer included."""
        dump = (self.folder / "Xvfb_screen0").read_bytes()
        screen = len(dump) - 4 * self.WIDTH * self.HEIGHT
        rows = (struct.unpack_from(f"<{width}I", dump, screen + 4 * (row * self.WIDTH + x))
                for row in range(y, y + height))
        return [[pixel & 0xFFFFFF for pixel in row] for row in rows]

    def close_window(self, window):
        """What a window manager sends when the close button is pressed."""
        x11, display = connect_to(self.display)
        client_message = 33
        event = ClientMessage(type=client_message, window=window, format=32,
                              message=x11.XInternAtom(display, b"WM_PROTOCOLS", False))
        event.data[0] = x11.XInternAtom(display, b"WM_DELETE_WINDOW", False)
        x11.XSendEvent(display, ctypes.c_ulong(window), False, ctypes.c_long(0), ctypes.byref(event))
        x11.XCloseDisplay(display)
