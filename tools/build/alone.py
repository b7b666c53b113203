"""Prints the sources that can't be joined with others of their folder, as they give a name of their own to something
else: `struct State` in the unnamed namespaces of both. CMake asks while it configures the release build."""

import os
import re
import subprocess
import sys

COMMENTS = re.compile(r'//[^\n]*|/\*.*?\*/|R"(\w*)\(.*?\)\1"|"(?:\\.|[^"\\\n])*"|\'(?:\\.|[^\'\\\n])*\'', re.S)
SKIPPED = re.compile(r"^\s*#.*(?:\\\n.*)*", re.M)
KIND = re.compile(r"\b(?:struct|class|union|enum(?:\s+class)?)\s+(\w+)")
ALIAS = re.compile(r"^\s*using\s+(\w+)\s*=")
USING = re.compile(r"^\s*using\s+[\w:]+::(\w+)\s*$")
VARIABLE = re.compile(r"(\w+)\s*(?:\[[^\]]*\]\s*)*$")
FUNCTION = re.compile(r"([\w~]+)\s*\(")


def statements(text):
    """Each declaration's head, and whether it is seen in its own file only."""
    heads, inside, head = [], [], ""
    for letter in text:
        if letter == "{":
            space = re.search(r"\b(?:inline\s+)?namespace(\s+[\w:]+)?\s*$", head)
            if space:
                inside.append("own" if not space.group(1) else "space")
                head = ""
                continue
            if not any(i == "body" for i in inside):
                heads.append((head.strip(), "own" in inside))
            inside.append("body")
        elif letter == "}":
            if inside:
                inside.pop()
            if not any(i == "body" for i in inside):
                head = ""
        elif letter == ";":
            if not any(i == "body" for i in inside):
                heads.append((head.strip(), "own" in inside))
                head = ""
        elif not any(i == "body" for i in inside):
            head += letter
    return heads


def names(path):
    with open(path, encoding="utf-8") as source:
        text = SKIPPED.sub("", COMMENTS.sub('""', source.read()))
    found = {}
    for head, own in statements(text):
        if not head:
            continue
        if match := USING.match(head) or ALIAS.match(head):
            found[match.group(1)] = re.sub(r"\s+", " ", head)
        elif own or head.startswith("static "):
            before = head.split("=")[0].rstrip()
            match = KIND.search(before) or FUNCTION.search(before) or VARIABLE.search(before)
            if match:
                found[match.group(1)] = path
    return found


def main():
    listed = subprocess.run(["find", *sys.argv[1:], "-name", "*.cpp"], capture_output=True, text=True, check=True)
    joined = {}
    for path in sorted(listed.stdout.split()):
        if re.search(r"(Test|Bench)\.cpp$", path):
            continue
        known = joined.setdefault(os.path.dirname(path), {})
        own = names(path)
        if any(known.get(name, meaning) != meaning for name, meaning in own.items()):
            print(path)
        else:
            known.update(own)


main()
