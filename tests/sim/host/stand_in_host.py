#!/usr/bin/python3
"""A simulator host for tests, as src/sim/host/host_messages.h tells one. Its "firmware" is Python that calls the
functions here. Beside that file it leaves messages.txt, with a line for each message that it got, and setup.img."""
import json
import mmap
import os
import signal
import socket
import struct
import sys

folder = os.path.dirname(sys.argv[2])
runtime = os.environ.get("XDG_RUNTIME_DIR") or os.environ.get("XDG_CACHE_HOME") or os.path.expanduser("~/.cache")
signal.signal(signal.SIGTERM, signal.SIG_IGN)  # the goodbye comes before it, and shall be seen
link = socket.socket(socket.AF_UNIX)
link.connect(f"{runtime}/varneth/{sys.argv[1]}")
incoming = link.makefile("rb")
messages = open(f"{folder}/messages.txt", "w", buffering=1)
memory = None


def send(number, body=b""):
    link.sendall(struct.pack("<HI", number, len(body)) + body)


def configure(**configuration):
    send(3, json.dumps(configuration).encode() + b"\0")


def share_screen(width, height, buttons=()):
    """Both pictures have rows with 8 bytes to spare."""
    global memory
    stride = 4 * width + 8
    picture = 12 + stride * height
    table = 40 + 2 * picture
    name = f"varneth-test-{os.getpid()}"
    with open(f"/dev/shm/{name}", "w+b") as file:
        file.truncate(table + 4 + 12 * len(buttons))
        memory = mmap.mmap(file.fileno(), 0)
    struct.pack_into("<qqq", memory, 16, 40 - 16, 40 + picture - 24, table - 32)
    for place in (40, 40 + picture):
        struct.pack_into("<HHH", memory, place, width, height, stride)
    struct.pack_into("<I", memory, table, len(buttons))
    for index, button in enumerate(buttons):
        struct.pack_into("<HHHH", memory, table + 4 + 12 * index, *button)
    send(2, name.encode() + b"\0")


def draw(red, green, blue):
    counter, slot = struct.unpack_from("<IB", memory, 8)
    pointer = 16 + 8 * (1 - slot)
    place = pointer + struct.unpack_from("<q", memory, pointer)[0]
    width, height, stride = struct.unpack_from("<HHH", memory, place)
    memory[place + 12:place + 12 + stride * height] = (bytes([blue, green, red, 255]) * width + bytes(8)) * height
    struct.pack_into("<IB", memory, 8, counter + 1, 1 - slot)


def take_lock():
    struct.pack_into("<I", memory, 4, 1)


def describe(number, body):
    if number == 6:
        _, offset, length = struct.unpack_from("<HQH", body)
        with open(f"{folder}/setup.img", "ab" if offset else "wb") as file:
            file.write(body[12:])
        return f"block {offset} {length}"
    if number == 7:
        bus, length, identifier = struct.unpack_from("<BBI", body)
        return f"can {bus} {identifier:x} {body[6:6 + length].hex()}"
    if number == 12:
        bus, length, flags, identifier = struct.unpack_from("<BBBI", body)
        return f"fd {bus} {identifier:x} {flags} {body[7:7 + length].hex()}"
    if number == 9:
        return "event %d %d %d" % struct.unpack("<IQQ", body)
    return ({0: "goodbye", 4: "colour", 5: "start", 8: "serial"}[number] + " " + body.hex()).strip()


def run(until=None):
    """Returns behind the message whose line begins so, and ends the program with the link."""
    while len(header := incoming.read(6)) == 6:
        number, length = struct.unpack("<HI", header)
        line = describe(number, incoming.read(length))
        print(line, file=messages)
        if until and line.startswith(until):
            return
    sys.exit()


exec(open(sys.argv[2]).read())
run()
