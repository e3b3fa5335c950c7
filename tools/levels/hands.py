#!/usr/bin/env python3
"""Does a level need luck? Plays its strokes as many different hands would draw them, and tells how many clear it, and how
many of its people lie in the picture then: the player wants to see whom he has bound.

hands.py PROGRAM LEVEL [HANDS [WxH]]                  the strokes are those of tests/levels/LEVEL.txt
hands.py PROGRAM FILE.json TOUCHES.txt [HANDS [WxH]]  a level and strokes of one's own
"""
import os, random, re, subprocess, sys, tempfile
from concurrent.futures import ThreadPoolExecutor

words = sys.argv[1:]
if len(words) < 2 or '--help' in words or words[1].endswith('.json') and len(words) < 3:
    sys.exit(__doc__.strip())
program, level = words[:2]
own = level.endswith('.json')
touches = words[2] if own else f'{os.path.dirname(__file__)}/../../tests/levels/{level}.txt'
given = words[3 if own else 2:]
hands, size = (given + ['20', '270x480'][len(given):])[:2]
try:
    strokes = [line.split() for line in open(touches) if line.split('#')[0].strip()]
except OSError as problem:
    sys.exit(f'{touches}: {problem.strerror}')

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
        run = subprocess.run([program, '--offscreen', '--size', size, '--level', level, '--seed', str(hand), '--script', script.name,
                              '--ending', '--seconds', '25'], capture_output=True, text=True)
        seen = re.search(r'Ending: (\d+) of (\d+)', run.stdout)
        return seen and [int(count) for count in seen.groups()]

with ThreadPoolExecutor(os.cpu_count() // 2) as pool:
    ends = list(pool.map(play, range(1, int(hands) + 1)))
seen = [end for end in ends if end]
print(f'{level}: {len(seen)} of {hands}', *(['not'] + [hand + 1 for hand, end in enumerate(ends) if not end] if not all(ends) else []))
if seen:
    print(f'  at the end one sees {sum(count for count, _ in seen) / len(seen):.1f} of {seen[0][1]};',
          'nobody with', [hand + 1 for hand, end in enumerate(ends) if end and not end[0]] or 'no hand')
