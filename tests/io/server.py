# A small web server on the loopback address for the network tests. Prints its port, and ends when nobody
# listens to its output any more.
import datetime, hashlib, http.server, select, threading, unicodedata
from urllib.parse import parse_qsl


class Handler(http.server.BaseHTTPRequestHandler):
    submission = ""

    def do_GET(self):
        path, _, query = self.path.partition("?")
        if path == "/silent":
            threading.Event().wait()
        elif path == "/submission":
            self.reply(Handler.submission)
        else:
            self.reply(self.requestline)

    def do_POST(self):
        if self.path == "/deaf":
            return  # the form stays unread
        form = dict(parse_qsl(self.rfile.read(int(self.headers["Content-Length"])).decode(), True))
        if self.path == "/submitnoteprog.php":
            Handler.submission = "\n".join(value for name, value in form.items() if name != "hash")
            token = str(datetime.datetime.now(datetime.timezone.utc).year * 1000)
            known = unicodedata.normalize("NFD", token + form["subject"] + form["email"]).encode("ascii", "ignore")
            hash = hashlib.md5(known).hexdigest().upper()
            self.reply("" if form["hash"] == hash else "Wrong hash")
        else:
            self.reply(form["text"])

    def reply(self, text):
        # Other servers refuse requests with other line ends.
        if not self.raw_requestline.endswith(b"\r\n"):
            return self.send_error(400)
        if "raw=" in self.path:  # exactly these bytes
            return self.wfile.write(bytes.fromhex(self.path.split("raw=")[1]))
        body = text.encode()
        self.send_response(200)
        self.send_header("content-length", str(len(body)))
        self.end_headers()
        self.wfile.write(body)

    def log_message(self, *ignored):
        pass


server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Handler)
threading.Thread(target=server.serve_forever, daemon=True).start()
print(server.server_port, flush=True)
listener = select.poll()
listener.register(1, 0)
listener.poll()
