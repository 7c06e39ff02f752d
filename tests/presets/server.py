# The maker's server as the exchange of presets needs it, and a strict one. It offers three presets; GET returns
# what it was sent last. Prints its port, and ends when nobody listens to its output any more.
import http.server, select, threading, time, zlib
from urllib.parse import parse_qsl

OFFER = """<?xml version="1.0" encoding="utf-8"?>
<offer><preset name="one" ExchangeIndex="4" word="1"/><preset name="mine" ExchangeIndex="5" word="not mine"/>
<Directory Name="F"><preset name="two" ExchangeIndex="6" word="2"/></Directory>
<Directory Name="New"><preset name="three" ExchangeIndex="7" word="3"/></Directory><preset ExchangeIndex="8"/></offer>"""


class Handler(http.server.BaseHTTPRequestHandler):
    sent = ""

    def do_GET(self):
        self.reply(Handler.sent)

    def do_POST(self):
        if self.path != "/ekonlinepresetexchange.php":
            return self.send_error(404)
        form = parse_qsl(self.rfile.read(int(self.headers["Content-Length"])).decode(), True, True)
        names, values = zip(*form)
        if names == ("id", "cmd") and values[1] == "receive":
            if values[0] == "Silent":
                threading.Event().wait()
            time.sleep(0.3)
            self.reply(zlib.compress(OFFER.encode()).hex().upper())
        elif names == ("id", "cmd", "data") and values[1] == "send" and values[2] == values[2].upper():
            Handler.sent = zlib.decompress(bytes.fromhex(values[2])).decode()
            self.reply(" ok \n")
        else:
            self.send_error(400)

    def reply(self, text):
        self.send_response(200)
        self.end_headers()
        self.wfile.write(text.encode())

    def log_message(self, *ignored):
        pass


server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Handler)
threading.Thread(target=server.serve_forever, daemon=True).start()
print(server.server_port, flush=True)
listener = select.poll()
listener.register(1, 0)
listener.poll()
