"""Numbers, texts and archives are the same for a user who writes a half as 0,5."""

import os
import subprocess
import sys
import tempfile

from programs import SKIPPED, command

with tempfile.TemporaryDirectory() as locales:
    german = dict(os.environ, LOCPATH=locales, LC_ALL="de_DE.UTF-8")
    subprocess.run(["localedef", "-i", "de_DE", "-f", "UTF-8", f"{locales}/de_DE.UTF-8"])
    if subprocess.run(["locale", "decimal_point"], env=german, capture_output=True).stdout.strip() != b",":
        print("No German locale could be generated on this machine.")
        sys.exit(SKIPPED)

    subprocess.run(command("platform_tests", "--gtest_filter=Numbers.*:Text.*:Archive.*:Settings.*"),
                   env=german, check=True)
