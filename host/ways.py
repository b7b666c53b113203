#!/usr/bin/env python3
"""Goes home, to a world, home, to the camera, home, to the face editor and home, as many rounds as are asked for, and tells
how many frames of each took the main thread, or the driver's, longer than a frame may, and what the process holds at home
then: `host/ways.py [ROUNDS]`. It fails when more than one frame in forty took the main thread so long, when one took
it three times as long, and when the memory still grows after the third round."""
import json
import pathlib
import sys
import tempfile
import time

from places import Host

FRAME = 33
SHARE = 0.025
GROWTH = 1.1
WAYS = [("World", "Jump"), ("Camera", "Action"), ("Face", "Done")]


def memory(process):
    """In megabytes, once the host was left alone and has given back what is free."""
    time.sleep(15)
    status = pathlib.Path(f"/proc/{process}/status").read_text()
    return int(status.split("VmRSS:")[1].split()[0]) / 1000


def above(times):
    return sum(time > FRAME for time in times)


def main():
    rounds = int(sys.argv[1]) if len(sys.argv) > 1 else 20
    held, times = [], []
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
            frames_of_round = [json.loads(line) for line in lines[known:]]
            known = len(lines)
            main_thread, driver = ([frame[thread] for frame in frames_of_round] for thread in ("main", "driver"))
            times += main_thread
            held.append(memory(host.process.pid))
            print(f"round {number + 1}: {above(main_thread)} of {len(main_thread)} frames above {FRAME} ms, the longest "
                  f"{max(main_thread):.0f}; the driver's thread {above(driver)}, {max(driver):.0f}; {held[-1]:.0f} MB at home",
                  flush=True)
        host.process.stdin.close()
        host.process.wait()
    grows = len(held) > 3 and held[-1] > GROWTH * held[2]
    return grows or above(times) > SHARE * len(times) or max(times) > 3 * FRAME


if __name__ == "__main__":
    sys.exit(main())
