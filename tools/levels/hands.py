#!/usr/bin/env python3
"""Does a level need luck? Plays its strokes as many different hands would draw them, and tells how many clear it.

hands.py PROGRAM LEVEL [HANDS]     the strokes are those of tests/levels/LEVEL.txt
"""
import os, random, subprocess, sys, tempfile
from concurrent.futures import ThreadPoolExecutor

program, level, hands = sys.argv[1], sys.argv[2], int(sys.argv[3]) if len(sys.argv) > 3 else 20
strokes = [line.split() for line in open(f'{os.path.dirname(__file__)}/../../tests/levels/{level}.txt') if line.strip()]

def play(hand):
    chance = random.Random(hand)
    with tempfile.NamedTemporaryFile('w', suffix='.txt') as script:
        for time, what, x, y in strokes:
            if what == 'press':  # late or early, beside, shorter or longer, steeper
                late, aside, up, slant = chance.uniform(-.2, .2), chance.gauss(0, .03), chance.gauss(0, .02), chance.gauss(0, .08)
                begin = float(x)
            x, y = float(x) + aside, float(y) + up + slant * (float(x) - begin)
            print(f'{float(time) + late:.2f} {what} {min(max(x, .01), .99):.3f} {min(max(y, .01), .99):.3f}', file=script)
        script.flush()
        run = subprocess.run([program, '--offscreen', '--size', '270x480', '--level', level, '--seed', str(hand), '--script', script.name,
                              '--until-clear', '--seconds', '25'], capture_output=True)
        return run.returncode == 0

with ThreadPoolExecutor(os.cpu_count() // 2) as pool:
    cleared = list(pool.map(play, range(1, hands + 1)))
print(f'{level}: {sum(cleared)} of {hands}', *(['not'] + [hand + 1 for hand, well in enumerate(cleared) if not well] if not all(cleared) else []))
