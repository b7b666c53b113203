"""Format, layering, headers that compile alone, and lint. Prints each fault; exits 1 when there is one."""

import json
import os
import re
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor

from places import read, without_place

# Includes go to the same folder or to a lower row.
LAYERS = [
    "engine/base", "engine/jobs", "engine/net", "engine/assets", "engine/scene",
    "engine/device engine/shell engine/rpc engine/script",
    "engine/graphics engine/audio engine/physics",
    "engine/animation engine/ui engine/video",
    "engine/world", "engine/testing",
    "module/QUVELO.Common/base", "module/QUVELO.Common/text",
    "module/QUVELO.Common/content module/QUVELO.Common/phone module/QUVELO.Common/settings", "module/QUVELO.Common",
    "module/host-bridge", "module/QUVELO.API", "module/QUVELO.Assets",
    "module/QUVELO.GUI", "module/QUVELO", "module/QUVELO.API/catalogue module/QUVELO.API/session",
    "module/QUVELO.API/economy",
    "module/QUVELO.Multiplay",
    "module/KIVRA", "module/KIVRA/recorder module/KIVRA/tracking", "module/KIVRA/view", "module/KIVRA/session",
    "module/QUVELO.Renderer module/QUVELO.Script module/Tremlow.ZevaVodevo.Core",
    "module/app/world-protocol module/app/state", "module/app/application",
    "module/app/popup module/app/user module/app/avatar module/app/file-packages module/app/widgets",
    "module/app/world-network/connection", "module/app/world-network/errors module/app/world-network/rpc",
    "module/app/world-network/events", "module/app/world-network/dispatch", "module/app/world-network/lobby",
    "module/app/world-network", "module/app/bridge module/app/links",
    "module/app/entry module/app/room-common module/app/master-data module/app/orders",
    "module/app/game-system", "module/app/creator", "module/app/home/cards", "module/app/home/games", "module/app/home",
    "module/app/camera/save", "module/app/camera/booth", "module/app/camera/ar", "module/app/camera", "module/app/studio",
    "module/app/media-editor", "module/app/regional-vlog/service",
    "module/app/regional-vlog/film module/app/regional-vlog/maker", "module/app/regional-vlog",
    "module/app/regional-ugc-facecode",
    "module/app/world/screen", "module/app/world/room module/app/world/shared",
    "module/app/world/avatar module/app/world/movement module/app/world/camera",
    "module/app/world",  # All other features.
    "module/app/world/activity", "module/app/world/hub module/app/world/hud", "module/app/party module/app/minigame",
    "module/app/shell module/app/samples", "servers", "host tools",
]
# Third-party headers stay in .cpp files; only GLM travels.
HEAVY = re.compile(r'#include <(boost|curl|grpc|google|GL|EGL|GLES|btBullet|ft2build|hb|unicode|SDL|AL/|libav|ZXing|v8)')


def lines_of(command):
    run = subprocess.run(command, capture_output=True, text=True, check=False)
    # git grep ends with 1 when it finds nothing.
    if run.returncode > 1 or run.stderr:
        sys.exit(f"{' '.join(command)}: {run.stderr}")
    return run.stdout.split("\n")


def base(since):
    """What changes are compared with: a fresh clone may have another branch only, and everything is in it already."""
    if since:
        return lines_of(["git", "rev-list", "-1", f"--before={since}", "HEAD"])[0] or \
            lines_of(["git", "rev-list", "--max-parents=0", "HEAD"])[0]
    for name in ("main", "origin/main", "origin/HEAD"):
        if subprocess.run(["git", "rev-parse", "-q", "--verify", name], capture_output=True, check=False).returncode == 0:
            return name
    return sys.exit("there is neither a branch main nor an origin to compare with: ./check --all")


def files(everything, since):
    if everything:
        names = lines_of(["git", "ls-files", "-co", "--exclude-standard"])
    else:
        names = lines_of(["git", "diff", "--name-only", "--merge-base", base(since)])
        names += lines_of(["git", "ls-files", "-o", "--exclude-standard"])
    return sorted({n for n in names if n.endswith((".h", ".cpp")) and os.path.exists(n)})


def rank(path):
    best = None
    for i, row in enumerate(LAYERS):
        for folder in row.split():
            if path.startswith(folder + "/") and (best is None or len(folder) > best[1]):
                best = (i, len(folder))
    return best[0] if best else None


def is_shared(header):
    """Whether another folder includes it."""
    users = lines_of(["git", "grep", "-l", "--untracked", f'#include "{header}"'])
    return any(u and os.path.dirname(u) != os.path.dirname(header) for u in users)


def layering(name):
    faults = []
    own = rank(name)
    if own is None and not name.startswith("cmake/"):
        faults.append(f"{name}: add its folder to LAYERS in tools/build/check.py")
    is_test = re.search(r"(Test|Bench)\.cpp$|/testing/", name)
    with open(name, encoding="utf-8") as source:
        for number, line in enumerate(source, 1):
            if name.endswith(".h") and HEAVY.match(line) and is_shared(name):
                faults.append(f"{name}:{number}: keep this library's header in a .cpp")
            match = re.match(r'#include "(.*)"', line)
            if not match or is_test:
                continue
            other = rank(match.group(1))
            same = os.path.dirname(match.group(1)) == os.path.dirname(name)
            if own is not None and other is not None and other > own and not same:
                faults.append(f"{name}:{number}: {match.group(1)} lies above this folder")
    return faults


def keys_of(*languages):
    """What has a text in each."""
    texts = {}
    for language in languages:
        with open(f"content/texts/{language}.data", encoding="utf-8") as table:
            texts[language] = set(json.load(table)["Messages"])
    return texts


def missing_texts():
    """What is shown by a key has a text in each language."""
    texts = keys_of("English", "Korean", "Chinese")
    with open("content/MasterData/WorldLocalization.data", encoding="utf-8") as table:
        for row in json.load(table)["rows"]:
            for language, known in texts.items():
                if row.get(language):
                    known.add(row["key"])
    key = r'"([A-Za-z][A-Za-z0-9]*_[A-Za-z0-9_]*[A-Za-z0-9])"'
    # Asked for, shown as a toast or in a question, or named by a template.
    uses = re.compile(r'(?:Localization::Get(?:Raw)?\(\s*|Toast::Show(?:<\w+>)?\([^;"]*|'
                      r'\.(?:title|text|confirm|cancel|placeholder) = |"[\w#./]*[lL]ocaliz(?:ation|ed)Key": )' + key)
    faults = [f"\"{key}\" has no text in {language}" for language, known in texts.items()
              for key in sorted(set().union(*texts.values()) - known)]
    for name, text in read(["module", "content"], (".cpp", ".h", ".template", ".scene", ".data")):
        for used in uses.findall(text):
            if used not in texts["English"]:
                faults.append(f"{name}: \"{used}\" has no text")
    return faults


def regional_texts():
    """The regional screens speak their user's language: by keys."""
    faults = []
    folders = ["content/regional", "module/app/regional-vlog", "module/app/regional-ugc-facecode"]
    for name, text in read(folders, (".cpp", ".h", ".template")):
        for number, line in enumerate(text.split("\n"), 1):
            if re.search("[\u3000-\u303f\u4e00-\u9fff\uff00-\uffef]", line):
                faults.append(f"{name}:{number}: Chinese letters: give this text a key")
    return faults


def korean_particles():
    """Most particles depend on how the word before them ends: none follows a value, and "를" only a vowel."""
    particle = re.compile(r"\{\d[^}]*\}(?:\([가-힣]|(?:[을를은는이가과와]|으?로)(?![가-힣]))")
    faults = []
    for name in "content/texts/Korean.data", "content/MasterData/WorldLocalization.data":
        with open(name, encoding="utf-8") as table:
            for number, line in enumerate(table, 1):
                if particle.search(line):
                    faults.append(f"{name}:{number}: a particle that doesn't suit every value")
                if any((ord(last) - ord("가")) % 28 for last in re.findall("([가-힣])를", line)):
                    faults.append(f"{name}:{number}: \"를\" after a consonant")
    return faults


def unseen_popups():
    """Each popup is opened by a test that lays it out on every phone."""
    tests = ""
    for name in lines_of(["git", "grep", "-lE", "--untracked", r"Expect(Look|FitsEveryPhone)\(", "--", "module/*Test.cpp"]):
        if name:
            with open(name, encoding="utf-8") as source:
                tests += source.read()
    faults = []
    for name in lines_of(["git", "ls-files", "-co", "--exclude-standard", "content/*/popup/*.template", "content/popup"]):
        # Those of films and face codes are compared with pictures only, and so is the studio's shop: no tablet shows it whole.
        if not os.path.exists(name) or name.startswith(("content/regional/", "content/studio/popup/ShopController")):
            continue
        popup = os.path.basename(name).split(".")[0]
        if not re.search(rf"\b{popup}\b", tests):
            faults.append(f"{name}: no test opens it with ExpectLook or ExpectFitsEveryPhone")
    return faults


def payments_elsewhere():
    """Who pays by himself pays twice when an answer is lost: `Payment` knows what to do then."""
    names = lines_of(["git", "grep", "-lE", "--untracked", r"\bPayment(Bundle)?Request\b", "--", "module/*.cpp", "module/*.h"])
    allowed = re.compile(r"Test\.cpp$|^module/app/orders/|^module/QUVELO\.API/economy/PurchaseRequests\.h$")
    return [f"{name}: PaymentRequest: pay through module/app/orders/Payment.h" for name in names
            if name and not allowed.search(name)]


def plain_keys():
    """What is stored under a text that no list holds is lost when somebody renames it. The compiler refuses the rest."""
    plain = re.compile(r'engine::Key(?: \w+)?[({]"|(?:Native|engine::)Preferences?::\w+\(\s*"|\bPreference<[^;(]*::Of<')
    return [f"{name}:{text.count(chr(10), 0, found.start()) + 1}: a key is a constant of its own, engine::HeldKey"
            for name, text in read(["engine", "module"], (".cpp", ".h")) for found in plain.finditer(text)]


def format_faults(names, fix):
    if fix:
        subprocess.run(["clang-format-19", "-i", *names], check=True)
        return []
    run = subprocess.run(["clang-format-19", "--dry-run", *names], capture_output=True, text=True, check=False)
    found = sorted(set(re.findall(r"^(\S+?):\d+:\d+: warning: code should be", run.stderr, re.M)))
    return [f"{name}: ./check --fix formats it" for name in found]


def compiled(names):
    """Headers alone, sources through clang-tidy; both with the release build's flags, but each source by itself."""
    if not os.path.exists("build/lint/compile_commands.json"):
        subprocess.run(["cmake", "--preset", "release", "-B", "build/lint", "-DQUVELO_JOINED=OFF"], check=True,
                       stdout=subprocess.DEVNULL)
    subprocess.run(["ninja", "-C", "build/lint", "Standard-precompiled", "Messages-precompiled"], check=True,
                   stdout=subprocess.DEVNULL)
    includes = lines_of(["pkg-config", "--cflags-only-I", "freetype2", "bullet", "harfbuzz", "sdl2"])[0].split()

    def one(name):
        if name.endswith(".h"):
            command = ["clang++-19", "-std=c++23", "-fsyntax-only", "-I.",
                       "-Ibuild/lint/generated", *includes, "-x", "c++", name]
        else:
            command = ["clang-tidy-19", "--quiet", "-p", "build/lint", name]
        run = subprocess.run(command, capture_output=True, text=True, check=False)
        return [] if run.returncode == 0 else [run.stdout + run.stderr]

    tested = [n for n in names if not re.search(r"(Test|Bench)\.cpp$|^engine/testing/.*cpp|^cmake/", n)]
    with ThreadPoolExecutor(int(os.environ.get("JOBS", "4"))) as pool:
        return [fault for faults in pool.map(one, tested) for fault in faults]


def main():
    options = sys.argv[1:]
    since = options.pop(options.index("--since") + 1) if "--since" in options[:-1] else None
    if set(options) - {"--all", "--fix", "--quick", "--since"} or ("--since" in options and not since):
        sys.exit('usage: ./check [--all | --since "1 day ago"] [--fix] [--quick]')
    names = files("--all" in options, since)
    faults = without_place()
    if names:
        faults += format_faults(names, "--fix" in options)
    for name in names:
        faults += layering(name)
    faults += missing_texts()
    faults += regional_texts()
    faults += korean_particles()
    faults += unseen_popups()
    faults += payments_elsewhere()
    faults += plain_keys()
    if names and "--quick" not in options:
        faults += compiled(names)
    print("\n".join(faults) if faults else f"the content is fine, and so are {len(names)} sources")
    sys.exit(1 if faults else 0)


main()
