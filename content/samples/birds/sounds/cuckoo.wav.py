"""A cuckoo, who calls three times."""
from song import sing

sing(*3 * [(0.25, 700, 690), (0.08,), (0.35, 560, 550), (0.3,)])
