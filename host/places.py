#!/usr/bin/env python3
"""Goes from each place to each other one, and from each to the screens that open from everywhere: the way must not leave
anything of the place before. Pictures of all arrivals lie in the folder that may be named: `host/places.py [FOLDER]`."""
import json
import pathlib
import subprocess
import sys
import tempfile
import time

ROOT = pathlib.Path(__file__).resolve().parent.parent
LINK = "scene.NativeProxySchemeSceneHandler.open"


def call(method, *args):
    return {"call": method, "args": list(args)}


# How to get there, its scene, and what can be pressed there.
PLACES = {
    "home": ([call(LINK, "quvelo://home")], "home", "World"),
    "world": ([call(LINK, "quvelo://worldload/preview")], "world", "Jump"),
    "party": ([{"server": "room-server", "port": 50053}, {"service": "http://127.0.0.1:50053"},
               call("party.NativeProxyPartyHandler.open")], "game", "Say something"),
    "zombies": ([{"server": "zombie-server", "port": 9978}, {"service": "http://127.0.0.1:9978"},
                 call("zombie.NativeProxyZombieHandler.open", 4)], "minigamemain", None),
    "films": ([{"server": "regional-server", "port": 50060},
               call("template.NativeProxyTemplateHandler.open", "MODULE=VLOG")], "dovdov", "Friends"),
    "faces": ([{"server": "regional-server", "port": 50060},
               call("template.NativeProxyTemplateHandler.open", "MODULE=FaceCode")], "dovdov", "Mine"),
    "scripts": ([call(LINK, "quvelo://gamesystem/me.quvelo.sample.minigame")], "gamesystem", None),
}
SCREENS = {
    "quests": (call("play.NativeProxyPlayHandler.open", True), "Reset"),
    "camera": (call("arcamera.NativeProxyARCameraHandler.openCamera", 1, False, "", ""), "Action"),
    "stickers": (call("emoji.NativeProxyEmojiHandler.open"), "New sticker"),
}


class Host:
    def __init__(self, folder, *options):
        program = ROOT / "build/release/quvelo-host"
        self.tree = folder / "tree.json"
        self.process = subprocess.Popen(
            [program, "--headless", "--data", folder / "data", "--size", "750x1334", "--script", "-", *options],
            stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True)

    def do(self, step):
        self.process.stdin.write(json.dumps(step) + "\n")
        self.process.stdin.flush()
        for line in self.process.stdout:
            if line.startswith("failed"):
                raise RuntimeError(f"{step}: {line.strip()}")
            if line.startswith("done"):
                return
        raise RuntimeError("the host has ended")

    def shown(self):
        """The names of the scenes, and what stands in them or lies over them."""
        self.do({"tree": str(self.tree)})
        scenes = json.loads(self.tree.read_text())
        there = set()
        for scene, roots in scenes.items():
            for root in (each for each in roots if each.get("active", True)):
                if scene:
                    there.add(root["path"])
                if root["path"] == "/LastPicture":
                    there.add("on the way")
                for canvas in root.get("children", []) if root["path"] == "/Application" else []:
                    if canvas["path"].endswith("Canvas") and canvas.get("active", True):
                        there |= {each["path"] for each in canvas.get("children", []) if each.get("active", True)}
        return [name for name in scenes if name], there


class Walk:
    def __init__(self, host, pictures):
        self.host, self.pictures = host, pictures
        self.known, self.faults, self.count = {}, 0, 0

    def open(self, steps, scene, button, name, former):
        for step in steps:
            self.host.do(step)
        until = time.time() + 90
        while True:
            self.host.do({"frames": 4})
            scenes, there = self.host.shown()
            waits = "on the way" in there or any("LoadingCanvas" in path for path in there)
            if scenes == [scene] and not waits:
                break
            if time.time() > until:
                raise RuntimeError(f"from {former} nobody gets to {name}: {scenes}, {sorted(there)}")
        if button:
            self.host.do({"see": button})
        self.host.do({"seconds": 0.7})
        self.count += 1
        if self.pictures:
            self.host.do({"screenshot": str(self.pictures / f"{self.count:03} {former} - {name}.png")})
        # Players, what they say and their things come and go; their places don't.
        there = {path for path in self.host.shown()[1] if "LoadingCanvas" not in path and path != "/Bubble"
                 and (scene not in ("minigamemain", "gamesystem") or "Canvas" in path)}
        usual = self.known.setdefault(name, there)
        if there != usual:
            self.faults += 1
            print(f"from {former} to {name}: more {sorted(there - usual)}, less {sorted(usual - there)}", flush=True)


def round_trip(names):
    """Each ordered pair once."""
    left = {name: [other for other in names if other != name] for name in names}
    stack, way = [names[0]], []
    while stack:
        stack.append(left[stack[-1]].pop()) if left[stack[-1]] else way.append(stack.pop())
    return way[::-1]


def main():
    pictures = pathlib.Path(sys.argv[1]).resolve() if len(sys.argv) > 1 else None
    if pictures:
        pictures.mkdir(parents=True, exist_ok=True)
    with tempfile.TemporaryDirectory() as folder:
        host = Host(pathlib.Path(folder))
        host.do({"menu": True, "seconds": 300})
        walk = Walk(host, pictures)
        way = round_trip(list(PLACES))
        for former, name in zip(way, way[1:]):
            walk.open(*PLACES[name], name, former)
        former = "home"
        for name, place in PLACES.items():
            for screen, (step, button) in SCREENS.items():
                walk.open(*place, name, former)
                # Quests lie over a world; all else opens at home.
                scene = "world" if (name, screen) == ("world", "quests") else "home"
                walk.open([step], scene, button, f"{screen} in {scene}", name)
                former = screen
        host.process.stdin.close()
        host.process.wait()
    print(f"{walk.count} arrivals, {walk.faults} with something that doesn't belong there")
    return walk.faults > 0


if __name__ == "__main__":
    sys.exit(main())
