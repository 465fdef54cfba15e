#!/usr/bin/env python3
"""serve.py FOLDER [GATE]: offers packed games on a free port of this machine, whose URL it prints.

The games may have been packed for any other port. With a GATE, archives stop halfway until a file of that name exists:
a download on one's own machine is too short to be seen."""

import functools
import http.server
import io
import os
import re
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

    def send_head(self):
        if not self.path.startswith("/QuarvelPackage/"):
            return super().send_head()
        with open(self.translate_path(self.path), encoding="utf-8") as file:
            reply = re.sub(r"http://localhost:\d+", url, file.read()).encode()
        self.send_response(200)
        self.send_header("Content-Type", "application/json")
        self.send_header("Content-Length", str(len(reply)))
        self.end_headers()
        return io.BytesIO(reply)


folder, gate = sys.argv[1], sys.argv[2] if len(sys.argv) > 2 else None
server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), functools.partial(Handler, directory=folder))
url = f"http://127.0.0.1:{server.server_port}"
print(url, flush=True)
server.serve_forever()
