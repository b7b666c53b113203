"""Every component has a place where somebody meets it."""

import os
import re
import subprocess
from fnmatch import fnmatchcase

# Registered, but neither named by a file of `content/` nor made by code. `MapParts.cpp` lists more words for maps.
ELSEWHERE = {
    "only maps that users and the service make name these": """
        QuveloWorld.Action* QuveloWorld.Condition* QuveloWorld.World*Area QuveloWorld.WorldFishingObjectSetting
        QuveloWorld.VehicleBlockCollider QuveloWorldTextSetter
        VezeZurozu.Net.MultiBoolVariable VezeZurozu.Net.*WidthEllipsisLocalizedTextSetter""",
    "only things that the service brings name these: vehicles, items, effects, booths": """
        QuveloWorld.*StateController QuveloWorld.World*ItemObject MsEf* CustemRectScaler Quvelo.Quvelo*BoothPlayer
        VezeZurozu.Net.ParticleSyncedMaterialPropertyAnimation VezeZurozu.Net.StateIconLookSetting
        Quvelo.QuveloCharacter*Loader Quvelo.QuveloCustomMetadataProvider""",
    "only builds for a certain shop bring it": "QuveloPlayerBuildSettings",
    "an example for who writes a listener": "VezeZurozu.Net.World.BroadcastListener_Sample",
    "others do it better here (AvatarMotions, FilmStage), but its name is known outside": """
        VezeZurozu.Net.GestureAnimBehaviour QuveloHesparo.DDRecorder""",
}
# What stands before a class that is only looked for.
LOOKS = r"(?<!Ref)(?<!Get)(?<!Shared)(?<!Below)(?<!Above)(?<!All)(?<!First)(?<!Of)(?<!As)"


def read(folders, endings):
    names = subprocess.run(["git", "ls-files", "-co", "--exclude-standard", *folders], capture_output=True, text=True,
                           check=True).stdout.split("\n")
    for name in names:
        if name.endswith(endings) and os.path.exists(name) and not re.search(r"Test\.cpp$|/testing/", name):
            with open(name, encoding="utf-8") as file:
                yield name, file.read()


def without_place():
    """Components that are built and tested, but switched on by nobody."""
    components, bases, named, made = {}, {}, set(), set()
    for _, text in read(["content"], (".template", ".scene", ".data")):
        named.update(re.findall(r'"type": *"([\w.]+)"', text))
    register = re.compile(r'^ENGINE_COMPONENT\(\s*([\w:]+),\s*"([\w.]+)"', re.M)
    for name, text in read(["engine", "module", "servers", "host", "tools"], (".h", ".cpp")):
        for kind, called in register.findall(text):
            components[called] = (kind.split("::")[-1], name)
        # The generators write names, too.
        named.update(re.findall(r'"([\w.]+)\\?"', register.sub("", text)))
        made.update(re.findall(LOOKS + r"<(?:\w+::)*(\w+)[>,(]", text))
        for kind, parents in re.findall(r"^(?:class|struct) (\w+)(?: final)?\s*:([^{;]*)\{", text, re.M):
            bases.setdefault(kind, set()).update(re.findall(r"\w+", parents))
    used = {kind for called, (kind, _) in components.items()
            if kind in made or called in named or called.split(".")[-1] in named}
    new = used
    while new:
        new = {base for kind in new for base in bases.get(kind, ())} - used
        used = used | new
    known = " ".join(ELSEWHERE.values()).split()
    return [f"{name}: no file of content/ names {called}, and no code makes it: give it a place, or tell in "
            "tools/build/places.py who does" for called, (kind, name) in sorted(components.items())
            if kind not in used and not any(fnmatchcase(called, pattern) for pattern in known)]
