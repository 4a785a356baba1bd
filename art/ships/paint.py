"""Who paints how: the materials of every model, and the colours of each faction.

Colours are linear. The game multiplies them by the vertex colours, which hold plate shades and soft shadows."""
from dataclasses import dataclass

HULL, ACCENT, PATCH, DARK, WINDOW, ENGINE, LAMP = range(7)
NAMES = 'hull', 'accent', 'patch', 'dark_metal', 'emissive_window', 'emissive_engine', 'emissive_lamp'
GLOWING = WINDOW, ENGINE, LAMP


@dataclass(frozen=True)
class Paint:
    hull: tuple
    accent: tuple                       # the second colour; on the player's ships the one a paint shop may change
    patch: tuple                        # the third: other plates, cloth, primer, brass
    dark: tuple = (.075, .085, .105)    # what lies below the plates
    window: tuple = (1, .70, .34)
    engine: tuple = (.25, .65, 1)
    lamp: tuple = (1, .98, .92)         # white: people
    metal: float = .2

    def materials(self):
        """(name, base colour, metallic, roughness, glow) in the order of the numbers above"""
        black = (.02, .02, .02)
        solid = (self.hull, self.metal, .50), (self.accent, .1, .46), (self.patch, self.metal, .55), (self.dark, .6, .42)
        glow = self.window, self.engine, self.lamp
        return [(n, *s, None) for n, s in zip(NAMES, solid)] + [(n, black, 0, .5, g) for n, g in zip(NAMES[4:], glow)]


ORANGE = (.80, .19, .025)
PLAYER = dict(
    orca=Paint((.66, .68, .70), ORANGE, (.016, .019, .025)),
    talon=Paint((.60, .63, .66), ORANGE, (.070, .125, .185)),
    ironclad=Paint((.36, .39, .42), ORANGE, (.150, .165, .185), metal=.35),
    tiamat=Paint((.54, .56, .60), ORANGE, (.250, .022, .020)),
    proteus=Paint((.64, .66, .68), ORANGE, (.035, .160, .190)))
WATCH = Paint((.70, .74, .79), (.035, .115, .36), (.19, .23, .30), window=(.30, .62, 1), engine=(.20, .50, 1))
MOORED = Paint((.36, .33, .29), (.66, .35, .055), (.33, .085, .045), (.085, .070, .060), (1, .66, .16), (1, .55, .20))
LIGHTFEET = Paint((.050, .055, .066), (.40, .42, .40), (.42, .125, .045), (.105, .085, .075), (1, .45, .15), (1, .30, .10))
MEWS = Paint((.46, .255, .095), (.085, .036, .020), (.86, .62, .22), (.060, .045, .040), (1, .80, .50), (1, .74, .36), metal=.45)
SNUFFER = Paint((.20, .215, .235), (.215, .135, .045), (.155, .085, .040), (.030, .032, .038), (.02, .02, .02), (.05, .03, .09))
DRONE = Paint((.86, .88, .91), (.030, .035, .045), (.60, .64, .70), (.055, .062, .075), (.9, .05, .03), (.75, .90, 1))
TRADER = Paint((.40, .43, .44), (.07, .27, .25), (.52, .30, .10), (.080, .082, .090), (1, .74, .38), (.55, .75, 1))
BREAKER = Paint((.30, .27, .25), (.80, .30, .015), (.060, .055, .055), (.085, .070, .060), (1, .60, .20), (1, .42, .10))
SERENADE = Paint((.10, .035, .055), (.72, .45, .10), (.55, .045, .050), (.060, .045, .050), (1, .62, .25), (1, .35, .30))
BARRACUDA = Paint((.150, .205, .205), (.56, .52, .42), (.230, .075, .035), (.060, .065, .065), (.75, .9, .45), (.35, .85, .65))
CLERK = Paint((.13, .038, .020), (.50, .44, .33), (.70, .46, .13), window=(1, .80, .50), engine=(1, .42, .12))
LAUNDRY = Paint((.78, .80, .80), (.10, .42, .55), (.85, .52, .05), window=(1, .80, .45), engine=(.55, .75, 1))
POOR_TALON = Paint((.075, .085, .100), (.62, .16, .03), (.36, .38, .38), (.105, .085, .075), (1, .55, .22), (1, .42, .15))
PLATFORM = Paint((.46, .49, .52), (.045, .20, .52), (.17, .19, .22), window=(.30, .62, 1))
HELD_PLATFORM = Paint((.24, .245, .25), (.60, .035, .025), (.13, .12, .12), window=(1, .20, .10))
LAMPHOUSE = Paint((.70, .68, .62), (.58, .050, .035), (.30, .31, .33), window=(1, .82, .50))
