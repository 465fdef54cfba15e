from collections import Counter
from types import SimpleNamespace

MAP = """###############
#@..#...s.#..o#
#.#.#.###.#.#.#
#.#...#r....#.#
#.###.#.###.#.#
#r....#...#..s#
###############""".split()
KINDS = {
    "@": dict(name="knight", health=60, strength=6, traits="Hero"),
    "r": dict(name="rat", health=5, strength=2, traits="None"),
    "s": dict(name="snake", health=8, strength=3, traits="Venomous"),
    "o": dict(name="ogre", health=20, strength=9, traits="Venomous, Slow"),
}
cells = {complex(x, y): c for y, row in enumerate(MAP) for x, c in enumerate(row)}
living = [SimpleNamespace(place=place, **KINDS[c]) for place, c in cells.items() if c in KINDS]
hero, doses, losses, turn, dice = living[0], [], Counter(), 1, 7


def hurt(victim, cause, damage):
    victim.health -= damage
    losses[victim.name] += damage
    print(f"{turn:02} {cause} takes {damage} from {victim.name}, leaving {victim.health}")
    if victim.health <= 0:
        print(f"{turn:02} {victim.name} ({victim.traits}) dies")
        living.remove(victim)


def act(self):
    global dice
    foes = [other for other in living if (other is hero) != (self is hero)]
    for foe in foes:
        if abs(foe.place - self.place) == 1:
            dice = dice * 48271 % (2**31 - 1)
            hurt(foe, self.name, 1 + dice % self.strength)
            return doses.extend([2] * ("Venomous" in self.traits))
    flood = [foe.place for foe in foes]
    for place in flood:
        for beside in (place + 1, place + 1j, place - 1, place - 1j):
            if beside == self.place:
                self.place = place
                return
            if cells[beside] != "#" and beside not in flood and all(beside != other.place for other in living):
                flood.append(beside)


while hero in living and len(living) > 1:
    for self in list(living):
        if self.health > 0 and ("Slow" not in self.traits or turn % 2 == 0):
            act(self)
    for dose in doses:
        if dose and hero.health > 0:
            hurt(hero, "venom", dose)
        else:
            print(f"{turn:02} venom wears off")
    doses = [dose - 1 for dose in doses if dose]
    turn += 1
for _ in doses:
    print(f"{turn:02} venom wears off")
for name, lost in sorted(losses.items()):
    print(f"{name:.<8}{'*' * lost}")
