"""A duck, who is no singer."""
from song import sing

sing(*2 * [(0.16, 330, 250), (0.1,)])
