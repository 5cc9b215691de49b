"""Uses the program as a person does, with the mouse and the keyboard, and reads on its D-Bus what came of that.

Every step waits until the window, the text or the file that it needs is there, never for a time.
"""

import json
import os
import pathlib
import subprocess
import sys
import tempfile
import time

sys.path.append(os.path.join(os.path.dirname(__file__), "../app/automation"))

from client import Object, failure, varneth  # noqa: E402

PATIENCE = 30  # seconds that a busy machine may need for one step


def wait(condition, what):
    """Answers the first result that counts as true."""
    end = time.monotonic() + PATIENCE
    while time.monotonic() < end:
        result = condition()
        if result:
            return result
        time.sleep(0.05)
    raise AssertionError("Waited in vain for " + what)


def xdotool(*arguments):
    subprocess.run(["xdotool", *map(str, arguments)], check=True)


def windows():
    """All windows, each after the one that it stands in."""

    def below(window, path):
        window["path"] = path + [window["id"]]
        yield window
        for child in window.get("windows", []):
            yield from below(child, window["path"])

    with tempfile.NamedTemporaryFile(dir="/dev/shm") as file:  # far faster than the bus
        varneth.EnumerateWindows({"outputFile": file.name})
        description = json.loads(pathlib.Path(file.name).read_text())
    for top in description["windows"]:
        yield from below(top, [])


def matches(window, name):
    label = window.get("label", "").replace("&", "")
    return name in (window.get("helpId"), window.get("name"), label, window["type"].removeprefix("class "))


def find(name, inside=None, number=0, everything=None):
    """The first window that has this help key, name, label or class, below the first that `inside` stands for."""
    everything = everything or list(windows())
    if inside:
        homes = [window["id"] for window in everything if matches(window, inside)]
        everything = [window for window in everything if homes and homes[0] in window["path"][:-1]]
    found = [window for window in everything if matches(window, name)]
    return found[number] if number < len(found) else None


def settled(name, inside=None, number=0):
    """Waits until the window is there and has its place."""

    def look():
        window = find(name, inside, number)
        if not window or min(window["screen"]["w"], window["screen"]["h"]) < 5:
            return None
        time.sleep(0.05)
        again = find(name, inside, number)
        return again if again and again["screen"] == window["screen"] else None

    return wait(look, name)


def click(name, inside=None, number=0, **place):
    click_window(settled(name, inside, number), **place)


def click_window(window, x=None, y=None, count=1):
    """On its middle, or on a point in it."""
    area = window["screen"]
    click_at(area["x"] + (area["w"] // 2 if x is None else x), area["y"] + (area["h"] // 2 if y is None else y), count)


def click_at(x, y, count=1):
    xdotool("mousemove", x, y)
    xdotool("click", "--repeat", count, "--delay", 60, 1)


def press(*keys):
    xdotool("key", *keys)


def enter(text, key="Return"):
    """Types into what has the focus, over what stands there."""
    press("ctrl+a")
    xdotool("type", "--delay", 5, text)
    press(key)


def click_cell(grid, row, column=0, inside=None, count=1):
    """The row is its number, or the text in its first column."""
    window = settled(grid, inside)
    options = {"id": str(window["id"]), "row": 0, "col": 0, "text": row}
    if isinstance(row, str):
        found = wait(lambda: varneth.GetProperty(options, "gridFindText"), row + " in " + grid)
        row = json.loads(found)["range"][0][0][0]
    options.update(row=row, col=column)
    varneth.SetProperty(options, "scroll_y", 0)
    beyond = varneth.GetProperty(options, "cell_y") - window["screen"]["h"] * 2 // 3
    if beyond > 0:
        varneth.SetProperty(options, "scroll_y", beyond)
    x, y, width, height = (varneth.GetProperty(options, "cell_" + side) for side in "xywh")
    click_at(window["screen"]["x"] + x + width // 2, window["screen"]["y"] + y + height // 2, count)


def output(*command):
    return subprocess.run(command, capture_output=True, text=True).stdout.strip()


def active(title):
    """Waits until the user's keys go to the window with this title, and answers its number."""
    wait(lambda: output("xdotool", "getactivewindow", "getwindowname") == title, "the window " + title)
    return output("xdotool", "getactivewindow")


def accept(title, key="Return"):
    """Ends a dialog by a key, as soon as it is ready for that."""
    dialog = active(title)

    def has_gone():
        press(key)
        end = time.monotonic() + 3  # a second key too soon would go to the window below
        while output("xdotool", "getactivewindow") == dialog:
            if time.monotonic() > end:
                return False
            time.sleep(0.05)
        return True

    wait(has_gone, "the end of the window " + title)


def choose_file(title, path):
    """In the desktop's dialog, where a path can be typed at once."""
    active(title)
    press("ctrl+a")
    xdotool("type", "--delay", 5, path)
    accept(title)


def drag(start, end):
    """In steps, as a hand does: a drag begins with the second one."""
    xdotool("mousemove", *start, "mousedown", 1)
    for share in 0.1, 0.5, 0.9, 1:
        xdotool("mousemove", *(round(a + (b - a) * share) for a, b in zip(start, end)), "sleep", 0.1)
    xdotool("mouseup", 1)
