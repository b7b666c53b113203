"""joined.py FOLDER: writes sources into FOLDER that include many others of the project.

Most of a source's compile time goes to headers and templates that its neighbours need as well. What can't stand in one
file are two sources of which one gives a name of its own to what the other one, or a header of it, calls so: `struct State`
in the unnamed namespaces of both."""

import functools
import os
import re
import subprocess
import sys

# So much makes one file: a compiler works on it for some twenty seconds, and takes up to 0.7 GB of memory.
LARGEST = 36
# Sources weigh in steps, so that an edit seldom moves their neighbours into other files.
STEP = 4096

# Folders that are joined with those below them. What is left over of small ones is joined across them.
AREA = re.compile(r"module/app/[^/]+|tools/make-content/[^/]+|host|[^/]+/[^/]+")
SMALL = 8
SHARED = ("engine", "module/app", "module", "servers")
# It is compiled with flags of its own.
APART = ("engine/script",)

COMMENTS = re.compile(r'//[^\n]*|/\*.*?\*/|R"(\w*)\(.*?\)\1"|"(?:\\.|[^"\\\n])*"|\'(?:\\.|[^\'\\\n])*\'', re.S)
SKIPPED = re.compile(r"^\s*#.*(?:\\\n.*)*", re.M)
INCLUDE = re.compile(r'^#include "(.+)"', re.M)
MACRO = re.compile(r"^#define (\w+)", re.M)
ENUM = re.compile(r"\benum\s+(?:class\s+)?(\w+)[^{;()]*\{([^}]*)\}")
USING_ENUM = re.compile(r"^using enum (?:\w+::)*(\w+);", re.M)
USED = re.compile(r"^using namespace (\w+);", re.M)
SPACE = re.compile(r"\b(?:inline\s+)?namespace(\s+[\w:]+)?\s*$")
KIND = re.compile(r"\b(?:struct|class|union|enum(?:\s+class)?)\s+(\w+)")
ALIAS = re.compile(r"^\s*(?:template\s*<[^>]*>\s*)?using\s+(\w+)\s*=")
USING = re.compile(r"^\s*using\s+[\w:]+::(\w+)\s*$")
VARIABLE = re.compile(r"(\w+)\s*(?:\[[^\]]*\]\s*)*$")
FUNCTION = re.compile(r"(?<![:\w~])(\w+)\s*\(")


def statements(text):
    """Each declaration's head, the namespace it is in, and whether only its own file sees it."""
    heads, spaces, bodies, head = [], [], 0, ""
    for part in re.findall(r"[^{};]+|[{};]", text):
        if part == "{":
            space = None if bodies else SPACE.search(head)
            if space:
                spaces.append((space.group(1) or "").strip())
                head = ""
                continue
            if not bodies:
                heads.append((head.strip(), "::".join(filter(None, spaces)), "" in spaces))
            bodies += 1
        elif part == "}":
            if bodies:
                bodies -= 1
            elif spaces:
                spaces.pop()
            if not bodies:
                head = ""
        elif not bodies:
            if part == ";":
                heads.append((head.strip(), "::".join(filter(None, spaces)), "" in spaces))
                head = ""
            else:
                head += part
    return heads


@functools.cache
def read(path):
    with open(path, encoding="utf-8") as source:
        return source.read()


@functools.cache
def plain(path):
    """Without comments, texts and what is for the preprocessor."""
    return SKIPPED.sub("", COMMENTS.sub(lambda found: "" if found.group().startswith("/") else '""', read(path)))


def listed(ending):
    folders = ("engine", "module", "servers", "host", "tools")
    found = subprocess.run(["find", *folders, "-name", f"*.{ending}"], capture_output=True, text=True, check=True)
    return sorted(found.stdout.split())


def declared(head):
    before = head.split("=")[0].rstrip()
    match = KIND.search(before) or FUNCTION.search(before) or VARIABLE.search(before)
    return match.group(1) if match else ""


def headers(path, known):
    """All that it includes, and what these include."""
    for header in INCLUDE.findall(read(path)):
        if header not in known and os.path.exists(header):
            known.add(header)
            headers(header, known)
    return known


class Source:
    def __init__(self, path, enums):
        self.path = path
        self.weight = 1 + os.path.getsize(path) // STEP
        self.headers = headers(path, set())
        # What only it means by a name, and in which namespace, if it isn't of others.
        self.names = {name: (path, "") for name in MACRO.findall(read(path))}
        self.enums = USING_ENUM.findall(read(path))
        for enum in self.enums:
            self.names.update({value: (enum, "") for value in enums.get(enum, [])})
        for head, space, own in statements(plain(path)):
            if match := USING.match(head) or ALIAS.match(head):
                self.names[match.group(1)] = (re.sub(r"\s+", " ", head), space if "=" in head else None)
            elif head and (own or head.startswith(("static ", "constexpr ", "const "))):
                self.names[declared(head)] = (path, space)
        self.names.pop("", None)


def hides(names, headers, outside):
    """Whether one of the names stands where somebody may mean what a header declares."""
    return any(header in headers and (space + "::").startswith(around and around + "::")
               for name, (_, space) in names.items() if space is not None for header, around in outside.get(name, []))


class Joined:
    def __init__(self):
        self.sources, self.names, self.headers, self.weight = [], {}, set(), 0

    def takes(self, source, outside):
        if self.weight >= LARGEST or (source.enums and any(one.enums for one in self.sources)):
            return False
        if any(self.names.get(name, own)[0] != own[0] for name, own in source.names.items()):
            return False
        return not (hides(source.names, self.headers - source.headers, outside) or
                    hides(self.names, source.headers - self.headers, outside))

    def text(self):
        # What `using enum` brings may be the name of a type in sources behind it.
        return "".join(f'#include "{source.path}"\n' for source in sorted(self.sources, key=lambda one: bool(one.enums)))

    def add(self, source):
        self.sources.append(source)
        self.names.update(source.names)
        self.headers |= source.headers
        self.weight += source.weight


def join(sources, outside):
    """Each goes into the first file that has room and no other use for its names."""
    files = []
    for source in sources:
        file = next((file for file in files if file.takes(source, outside)), None)
        if not file:
            file = Joined()
            files.append(file)
        file.add(source)
    return files


def write(path, text):
    """What stays the same keeps its time, and isn't compiled again."""
    if os.path.exists(path) and read(path) == text:
        return
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path, "w", encoding="utf-8") as file:
        file.write(text)


def main():
    folder = sys.argv[1]
    # What headers declare: for each name the headers and the namespaces. `using namespace` makes these count for nothing.
    enums, outside, used = {}, {}, set()
    for path in listed("cpp"):
        used.update(USED.findall(read(path)))
    for path in listed("h"):
        for name, values in ENUM.findall(plain(path)):
            enums.setdefault(name, []).extend(re.findall(r"(?:^|,)\s*(\w+)", values))
        for head, space, _ in statements(plain(path)):
            if match := ALIAS.match(head) or KIND.match(head):
                outside.setdefault(match.group(1), []).append((path, "" if space in used else space))

    areas = {}
    for path in listed("cpp"):
        if not re.search(r"(Test|Bench|/Main)\.cpp$", path) and not path.startswith("engine/testing/"):
            areas.setdefault(AREA.match(os.path.dirname(path)).group(), []).append(Source(path, enums))
    areas = {area: join(sources, outside) for area, sources in areas.items()}
    for top in SHARED:
        left = []
        for area, files in areas.items():
            if area.startswith(top + "/") and area not in (*SHARED, *APART):
                left += [source for file in files if file.weight < SMALL for source in file.sources]
                areas[area] = [file for file in files if file.weight >= SMALL]
        areas[top] = join(left, outside)

    made = set()
    for area, files in areas.items():
        for number, file in enumerate(files):
            path = f"{folder}/{area}/{number}.cpp"
            made.add(path)
            write(path, file.text())
    for place, _, old in os.walk(folder):
        for name in old:
            if f"{place}/{name}" not in made:
                os.remove(f"{place}/{name}")


main()
