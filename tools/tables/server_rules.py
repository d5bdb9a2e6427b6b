"""Rules for the other pilots."""
import json

from common import ASSETS
from content import rule


@rule
def pilots_bear_names_that_players_may_take(content):
    words = [[row["word"] for row in content.sheet("ServerConfig_Names") if row["part"] == part] for part in "12"]
    refused = set(json.loads((ASSETS / "config" / "Profanity.json").read_text(encoding="utf-8")))
    for name in (first + second for first in words[0] for second in words[1]):
        if name.lower() in refused or len(name) > 17:           # a digit may follow
            yield f"sheets/ServerConfig_Names.csv: nobody can be called {name}"


@rule
def letters_can_be_read(content):
    for row in content.sheet("ServerConfig_Letters"):
        for part in ("TITLE", "BODY"):
            if f"LETTER_{row['letter']}_{part}" not in content.texts("en"):
                yield row.fault("letter", f"has no {part.lower()}")
