"""Films drawings that move, with the sound of the sea. The clips beside this file are made of these."""
import subprocess
import sys
import tempfile

PICTURES = "../../../../pictures"


def film(seconds, *drawings):
    """A drawing is its name, and its place as ffmpeg calculates it from the time t. The first one fills the picture."""
    with tempfile.TemporaryDirectory() as folder:
        command, steps, below = ["ffmpeg", "-loglevel", "error", "-y"], [], "0"
        for i, (name, x, y) in enumerate(drawings):
            picture = f"{folder}/{i}.png"
            subprocess.run(["rsvg-convert", "--output", picture, f"{PICTURES}/{name}.svg"], check=True)
            command += ["-loop", "1", "-framerate", "25", "-t", str(seconds), "-i", picture]
            if i > 0:
                steps.append(f"[{below}][{i}]overlay=x='{x}':y='{y}':eval=frame[film{i}]")
                below = f"film{i}"
        sea = f"anoisesrc=color=brown:amplitude=0.12:seed=1:duration={seconds},tremolo=f=0.5:d=0.6"
        command += ["-f", "lavfi", "-i", sea, "-filter_complex", ";".join(steps), "-map", f"[{below}]"]
        command += ["-map", str(len(drawings)), "-c:v", "libx264", "-preset", "veryfast", "-crf", "26", "-pix_fmt", "yuv420p"]
        subprocess.run(command + ["-c:a", "aac", "-movflags", "+faststart", sys.argv[1]], check=True)


SKY = ("sky", 0, 0)
WAVES = ("waves", "-80+60*sin(PI*t)", "276+3*sin(PI*t)")  # come round every two seconds, as the boat does
ROCKING = "170+5*sin(PI*t)"


def lit_boat(x):
    """A boat with its lamp."""
    return [("lamp", f"{x}+92", f"{ROCKING}+16"), ("boat", x, ROCKING), ("lamp", f"{x}+92", f"{ROCKING}+16")]
