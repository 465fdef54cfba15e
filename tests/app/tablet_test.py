#!/usr/bin/python3
"""tablet_test.py BUILD: downloads a game and plays it to its end on the ground that tablets offer. BUILD is the folder of the
programs' build.

tablet.c says what the system refuses there. Besides, nothing tells where the fonts are, and the certificates lie in a folder."""

import functools
import http.server
import os
import ssl
import sys
import threading

from playing import Playing, write


def serve(folder, key, certificate):
    """Offers the games by https. Gives the server's URL."""

    class Handler(http.server.SimpleHTTPRequestHandler):
        def log_message(self, *_):
            pass

    server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), functools.partial(Handler, directory=folder))
    context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    context.load_cert_chain(certificate, key)
    server.socket = context.wrap_socket(server.socket, server_side=True)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    return f"https://127.0.0.1:{server.server_port}"


with Playing(sys.argv[1]) as app:
    app.run("tools/play.sh", app.build, app.work, "--pack")

    os.mkdir(f"{app.work}/certificates")
    key, certificate = f"{app.work}/key.pem", f"{app.work}/certificates/authority.0"
    app.run("openssl", "req", "-x509", "-nodes", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:P-256", "-days", "2",
            "-subj", "/CN=games", "-addext", "subjectAltName=IP:127.0.0.1", "-keyout", key, "-out", certificate)
    app.run("clang-19", "-shared", "-fPIC", "-o", f"{app.work}/tablet.so", "tests/app/tablet.c")
    fonts = write(f"{app.work}/fonts.conf", f"<fontconfig><dir>{app.work}/none</dir></fontconfig>")

    script = app.script("""
        tap bubbles
        tap Bubble1
        tap Bubble2
        tap Water/Back
        see bubbles/Cover
        quit""")
    app.run(f"{app.build}/bin/nimbra-app", "--package", f"{app.work}/samples/app.apk", "--data", app.data, *script,
            NIMBRA_PACKAGE_SERVER=serve(f"{app.work}/offer", key, certificate),
            SSL_CERT_DIR=f"{app.work}/certificates", FONTCONFIG_FILE=fonts,
            ALSOFT_DRIVERS="null", PULSE_SERVER="none", LD_PRELOAD=f"{app.work}/tablet.so",
            ASAN_OPTIONS="verify_asan_link_order=0")
    assert app.saved("bubbles") == {"popped": 2}, app.saved("bubbles")
    assert "tablet: the sound card is free" in app.errors, app.errors
    assert "tablet: refused syncfs" not in app.errors, app.errors
    assert "font" not in app.errors, app.errors
