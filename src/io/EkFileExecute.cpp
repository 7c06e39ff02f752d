#include "foundation/Lasting.h"
#include "io/EkFile.h"
#include "io/SystemFailure.h"
#include "io/URLEncoding.h"

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <mutex>
#include <string>
#include <vector>

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// Started here, and to be asked for their end, or the system remembers them as long as the host runs.
struct RunningPrograms {
    std::mutex mutex;
    std::vector<pid_t> processes;
};

// One call of posix_spawnp: arguments exactly as they are, no shell, and none of the host's blocked signals.
class Program {
  public:
    Program(std::vector<std::string> words, const std::string& folder) : words(std::move(words)) {
        for (std::string& word : this->words) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        posix_spawn_file_actions_init(&actions);
        if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
        posix_spawnattr_init(&attributes);
        sigset_t signals;
        sigemptyset(&signals);
        posix_spawnattr_setsigmask(&attributes, &signals);
        sigfillset(&signals);
        posix_spawnattr_setsigdefault(&attributes, &signals);
        posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    }
    ~Program() {
        posix_spawnattr_destroy(&attributes);
        posix_spawn_file_actions_destroy(&actions);
    }
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    // These return the reason why it could not be started, or 0.
    int Run(int& exitCode) {
        pid_t process;
        const int reason = Spawn(process);
        if (reason == 0) exitCode = WaitFor(process);
        return reason;
    }
    // Nobody waits for it.
    int RunAlone() {
        pid_t process;
        const int reason = Spawn(process);
        EkFile::ForgetEndedPrograms();
        RunningPrograms& running = Lasting<RunningPrograms>();
        std::lock_guard lock(running.mutex);
        if (reason == 0) running.processes.push_back(process);
        return reason;
    }

  private:
    int Spawn(pid_t& process) {
        return posix_spawnp(&process, arguments[0], &actions, &attributes, arguments.data(), environ);
    }
    static int WaitFor(pid_t process) {
        int status = 0;
        while (waitpid(process, &status, 0) < 0)
            if (errno != EINTR) return 0;
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    std::vector<std::string> words;
    std::vector<char*> arguments;
    posix_spawn_file_actions_t actions;
    posix_spawnattr_t attributes;
};

[[noreturn]] void ThrowNotExecuted(int reason, std::u16string_view file) {
    ThrowSystemFailure(reason, u"Could not execute file \"{0}\".", file);
}

// Documents, web pages and mail go to whatever the user's desktop opens them with.
void Open(std::u16string_view document) {
    // A name like "-x" would be an option.
    const int reason = document.starts_with(u'-')
                           ? EINVAL
                           : Program({"xdg-open", EkFile::ToNative(document)}, {}).RunAlone();
    if (reason) ThrowNotExecuted(reason, document);
}

} // namespace

int EkFile::Execute(std::u16string_view file, const EkStringList& arguments, std::u16string_view folder,
                    bool wait) {
    std::vector<std::string> words{ToNative(file)};
    for (const EkString& argument : arguments) words.push_back(argument.ToUTF8());
    Program program(std::move(words), ToNative(folder));
    int exitCode = 0;
    const int reason = wait ? program.Run(exitCode) : program.RunAlone();
    if (reason == 0) return exitCode;
    // No program: a document or a link.
    const bool isFile = Exists(file);
    if (!isFile && file.find(u':') == file.npos) ThrowNotExecuted(reason, file);
    Open(isFile ? NormalizePath(file) : EkString(file));
    return 0;
}

void EkFile::ForgetEndedPrograms() {
    RunningPrograms& running = Lasting<RunningPrograms>();
    std::lock_guard lock(running.mutex);
    std::erase_if(running.processes, [](pid_t process) { return waitpid(process, nullptr, WNOHANG) != 0; });
}

void EkFile::ExecuteWWW(std::u16string_view address) {
    if (address.empty()) return;
    // Help pages are files.
    const bool complete = address.starts_with(u'/') || address.find(u':') != address.npos;
    Open(complete ? EkString(address) : EkString(u"http://") + address);
}

void EkFile::ExecuteMail(std::u16string_view address, std::u16string_view subject) {
    EkString link = EkString(u"mailto:") + address;
    if (!subject.empty()) {
        link += u"?subject=";
        link += EkURLEncodeValue(UTF8AsCharacters(subject));
    }
    Open(link);
}

void ShowWarningMessage(const EkString& text) { fprintf(stderr, "%s\n", text.ToUTF8().c_str()); }
