"""A finch, who ends with a flourish."""
from song import sing

sing(*5 * [(0.07, 2600, 1900), (0.05,)], (0.18, 1500, 2800), (0.25, 2800, 1400))
