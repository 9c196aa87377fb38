"""How the test scripts start the programs that were built."""

from pathlib import Path

SKIPPED = 77  # the exit code of a test that can't be run on this machine


def command(program, *arguments):
    """The command line for a program in the build folder's bin/, or for one at an absolute path."""
    return [str(word) for word in (Path("bin").resolve() / program, *arguments)]
