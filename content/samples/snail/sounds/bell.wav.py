"""An alarm clock that rings twice."""
from tune import write

write(0.9, [(1760 if i % 2 else 1480, 0.05 * i + (0.25 if i > 5 else 0)) for i in range(12)], volume=0.7)
