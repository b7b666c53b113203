#!/usr/bin/env python3
"""Goes home, to a world, home, to the camera, home, to the face editor and home, as many rounds as are asked for, and tells
how many frames of each took the main thread longer than a frame may, and what the process holds at home then:
`host/ways.py [ROUNDS]`. It fails when that still grows after the third round."""
import json
import pathlib
import sys
import tempfile
import time

from places import Host

FRAME = 33
GROWTH = 1.1
WAYS = [("World", "Jump"), ("Camera", "Action"), ("Face", "Done")]


def memory(process):
    """In megabytes, once the host was left alone and has given back what is free."""
    time.sleep(15)
    status = pathlib.Path(f"/proc/{process}/status").read_text()
    return int(status.split("VmRSS:")[1].split()[0]) / 1000


def main():
    rounds = int(sys.argv[1]) if len(sys.argv) > 1 else 20
    held = []
    with tempfile.TemporaryDirectory() as folder:
        frames = pathlib.Path(folder) / "frames"
        host = Host(pathlib.Path(folder), "--frames", frames)
        host.do({"menu": True, "seconds": 300})
        host.do({"seconds": 3})
        known = len(frames.read_text().splitlines())
        for number in range(rounds):
            for button, there in WAYS:
                for step in {"tap": button}, {"see": there, "seconds": 60}, {"seconds": 2}, {"home": True}, {"seconds": 4}:
                    host.do(step)
            # The last line may be half written.
            lines = frames.read_text().splitlines()[:-1]
            times = [json.loads(line)["main"] for line in lines[known:]]
            known = len(lines)
            held.append(memory(host.process.pid))
            print(f"round {number + 1}: {sum(time > FRAME for time in times)} of {len(times)} frames above {FRAME} ms, the "
                  f"longest {max(times):.0f}; {held[-1]:.0f} MB at home", flush=True)
        host.process.stdin.close()
        host.process.wait()
    return len(held) > 3 and held[-1] > GROWTH * held[2]


if __name__ == "__main__":
    sys.exit(main())
