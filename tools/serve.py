#!/usr/bin/python3
"""serve.py FOLDER [GATE]: offers packed games on a free port of this machine, whose URL it prints.

With a GATE, archives stop halfway until a file of that name exists: a download on one's own machine is too short to be
seen."""

import functools
import http.server
import os
import sys
import time


class Handler(http.server.SimpleHTTPRequestHandler):
    def copyfile(self, source, target):
        content = source.read()
        if self.path.endswith(".zip"):
            half = len(content) // 2
            target.write(content[:half])
            target.flush()
            while gate and not os.path.exists(gate):
                time.sleep(0.02)
            content = content[half:]
        target.write(content)


folder, gate = sys.argv[1], sys.argv[2] if len(sys.argv) > 2 else None
server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), functools.partial(Handler, directory=folder))
url = f"http://127.0.0.1:{server.server_port}"
print(url, flush=True)
server.serve_forever()
