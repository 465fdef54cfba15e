"""A lark, who hardly breathes."""
from song import sing

sing(*6 * [(0.07, 1500, 2200), (0.07, 2200, 1600), (0.05, 1900, 2500), (0.06,)])
