"""What the server is told to do wrong."""

import threading
from fnmatch import fnmatchcase

# The actions, with the types of their arguments.
ACTIONS = {
    "slow": (int,),
    "rate": (int,),
    "cut": (int,),
    "stall": (int,),
    "silent": (),
    "hang-up": (),
    "redirect": (),
    "redirect-to": (str,),
    "no-ranges": (),
    "chunked": (),
    "prepare": (str,),
    "proxy-login": (str,),
    "status": (int,),
    "header": (str, str),
    "flip": (int,),
    "file": (str,),
    "replace": (str, str),
    "endless": (),
}


class Rule:
    """PATTERN ACTION [ARGUMENT...] [times=N]"""

    def __init__(self, words):
        self.times = None
        if words and words[-1].startswith("times="):
            self.times = int(words.pop().removeprefix("times="))

        if len(words) < 2 or words[1] not in ACTIONS or len(words) != 2 + len(ACTIONS[words[1]]):
            raise ValueError(f"no rule: {' '.join(words)}")
        self.pattern, self.action = words[:2]
        self.arguments = [convert(word) for convert, word in zip(ACTIONS[self.action], words[2:])]


class Rules:
    def __init__(self):
        self._rules = []
        self._lock = threading.Lock()

    def add(self, rule):
        with self._lock:
            self._rules.append(rule)

    def clear(self):
        with self._lock:
            self._rules.clear()

    def take(self, path, action):
        """The arguments of the first such rule that is not used up, or None. It counts as a use."""
        return next(self.take_each(path, action), None)

    def take_each(self, path, action):
        """The arguments of such rules, each counting as a use when it is given."""
        for rule in list(self._rules):
            with self._lock:
                applies = rule.action == action and rule.times != 0 and fnmatchcase(path, rule.pattern)
                if applies and rule.times is not None:
                    rule.times -= 1
            if applies:
                yield rule.arguments
