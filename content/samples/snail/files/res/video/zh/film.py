"""Films drawings that move. The clips beside this file are made of these; those in the folder "en" are the same."""
import subprocess
import sys
import tempfile

PICTURES = "../../../../pictures"
WIND = "anoisesrc=color=pink:amplitude=0.03:seed=1"
NOTES = {"c": 523.25, "d": 587.33, "e": 659.26, "g": 783.99}


def melody(*notes):
    """A note is its name, and the second at which it begins."""
    tones = [f"between(t,{at},{at + 0.9})*exp(-5*(t-{at}))*sin(2*PI*{NOTES[name]}*(t-{at}))" for name, at in notes]
    return f"aevalsrc='0.3*({'+'.join(tones)})'"


def film(seconds, sound, *drawings):
    """A drawing is its name, and where it is at the time t. The first one fills the picture."""
    with tempfile.TemporaryDirectory() as folder:
        inputs, steps = [], ["[0]null[film0]"]
        for i, (name, *place) in enumerate(drawings):
            picture = f"{folder}/{i}.png"
            subprocess.run(["rsvg-convert", "--output", picture, f"{PICTURES}/{name}.svg"], check=True)
            inputs += ["-loop", "1", "-framerate", "25", "-i", picture]
            if place:
                steps.append(f"[film{i - 1}][{i}]overlay=x='{place[0]}':y='{place[1]}':eval=frame[film{i}]")
        last = len(drawings) - 1
        inputs += ["-f", "lavfi", "-i", sound]
        subprocess.run(
            ["ffmpeg", "-loglevel", "error", "-y", *inputs, "-filter_complex", ";".join(steps), "-map", f"[film{last}]",
             "-map", f"{last + 1}", "-t", str(seconds), "-c:v", "libx264", "-preset", "veryfast", "-crf", "26",
             "-pix_fmt", "yuv420p", "-c:a", "aac", "-movflags", "+faststart", sys.argv[1]], check=True)
