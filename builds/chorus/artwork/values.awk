# Draws the film strip of a knob's values as SVG: 201 frames, one below the other, each with a pointer and an
# arc up to the value. "from" is the value at which the arc starts, from 0 to 1.
#
#     awk -v size=80 -v radius=38 -v width=3 -v from=0 -v pointer=13,27 -f values.awk

function x(turn, r) { return sprintf("%.3f", r * sin((turn - 0.5) * 1.5 * pi)) }
function y(turn, r) { return sprintf("%.3f", -r * cos((turn - 0.5) * 1.5 * pi)) }

BEGIN {
    pi = atan2(0, -1)
    frames = 201 # so many that the arc grows by less than a pixel from one to the next
    # Each frame leaves out the knob's lowest row, which is always empty. Otherwise, the strip of a large knob would
    # be higher than 16,000 pixels, and ImageMagick on Debian couldn't open it.
    height = size - 1
    split(pointer, ends, ",")
    printf "<svg xmlns='http://www.w3.org/2000/svg' width='%d' height='%d'>\n", size, height * frames
    for (i = 0; i < frames; i++) {
        turn = i / (frames - 1)
        first = turn < from ? turn : from
        last = turn < from ? from : turn
        printf "<g transform='translate(%g %g)'>", size / 2, height * i + size / 2
        if (first < last)
            printf "<path class='line value' stroke-width='%g' d='M%s %s A%g %g 0 %d 1 %s %s'/>", width,
                x(first, radius), y(first, radius), radius, radius, (last - first > 2 / 3), x(last, radius), y(last, radius)
        printf "<path class='line pointer' stroke-width='%g' d='M%s %s L%s %s'/></g>\n", width,
            x(turn, ends[1]), y(turn, ends[1]), x(turn, ends[2]), y(turn, ends[2])
    }
    print "</svg>"
}
