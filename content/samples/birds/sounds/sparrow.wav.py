"""A sparrow."""
from song import sing

sing((0.09, 1800, 2400), (0.05,), (0.11, 2300, 1700))
