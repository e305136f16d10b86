// Makes calls of a program fail, to see what becomes of people's files. Preload it (LD_PRELOAD) and say in FAULT what
// fails:
//
//     rename VIDEO_TS 2 5
//
// is the second call of "rename" for a path with "VIDEO_TS" in it, with the system's error 5. With -2 all later ones
// fail, too, and with 0 every call; error 0 kills the program there. A second fault may follow after a semicolon.
// Programs that the first one starts inherit all that, and count for themselves.

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <pthread.h>
#include <spawn.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// One fault, as read from FAULT, with the count of the calls that matched it. One that was not
// given stays all zero, and its empty name equals that of no call, so it never acts.
struct Fault {
    // The sizes belong to the "%15s" and "%127s" below, which leave one byte for the end of the
    // string.
    char call[16];
    char path[128];
    int number;
    int error;
    std::atomic<int> calls = 0;
};

// They need no destruction, for programs make calls until their very end.
struct Faults {
    Faults()
    {
        const char* text = getenv("FAULT");
        for (Fault& fault : all) {
            // Both names end at white space, so a path with a space in it cannot be given. An
            // empty rest, as after a semicolon at the end, gives no fields and leaves the second
            // fault unused.
            if (!text || sscanf(text, "%15s %127s %d %d", fault.call, fault.path, &fault.number, &fault.error) != 4)
                break;
            text = strchr(text, ';');
            // Steps over the semicolon if there was one; otherwise the pointer stays null, and the
            // loop ends at the next fault.
            text += text != nullptr;
        }
    }

    Fault all[2] = {};
};

bool Fails(const char* call, const std::string& path)
{
    // Made at the first call that gets here, since the program and its libraries may open files
    // before the global objects of this library exist. The language makes sure that only one
    // thread does it.
    static Faults faults;
    for (Fault& fault : faults.all) {
        // Only calls that match in both name and path are counted. If the first fault matches but
        // does not act, the second still gets its turn.
        if (strcmp(call, fault.call) != 0 || path.find(fault.path) == path.npos)
            continue;
        // Counting and reading are one atomic step, so two threads never get the same number and
        // exactly one of them is the second call.
        int const number = ++fault.calls;
        // With 2 only the second call fails; with -2 the second, third and so on, as their numbers
        // are at least 2; with 0 the comparison is with 0, which every number passes.
        bool const fails = fault.number > 0 ? number == fault.number : number >= -fault.number;
        if (!fails)
            continue;
        // SIGKILL cannot be caught, so no handler or destructor gets to tidy up, as when the power
        // goes.
        if (fault.error == 0)
            kill(getpid(), SIGKILL);
        errno = fault.error;
        return true;
    }
    return false;
}

// Calls that get only an open file need its path for the comparison. If the link cannot be read,
// the result is empty and matches no fault that names a path.
std::string PathOf(int file)
{
    char path[4096];
    ssize_t const length = readlink(("/proc/self/fd/" + std::to_string(file)).c_str(), path, sizeof path);
    // readlink writes no zero at the end, so the length has to come from its result.
    return std::string(path, length > 0 ? length : 0);
}

// The flag for folders is tested first, so that a folder read through open or openat counts as
// "list", as with opendir. Any opening for writing is "create", even of a file that exists.
const char* OpeningCall(int flags)
{
    return flags & O_DIRECTORY ? "list" : flags & (O_WRONLY | O_RDWR) ? "create" : "open";
}

// The function of that name in the library that really has it.
template <class Function>
Function* Real(Function*, const char* name)
{
    // RTLD_NEXT looks only in the libraries after this one. Calling the function by its plain name
    // would lead back to the replacement here, without end.
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}

// Takes type and name from the same word, so they cannot disagree.
#define REAL(function) Real(&function, #function)

extern "C" {

// A caller passes the mode only when a file may be created, so reading it in other cases would
// fetch an argument that is not there. The 0 handed on instead is ignored by the real function.
#define OPEN(function)                                                                                                 \
    int function(const char* path, int flags, ...)                                                                     \
    {                                                                                                                  \
        va_list more;                                                                                                  \
        va_start(more, flags);                                                                                         \
        mode_t const mode = flags & (O_CREAT | __O_TMPFILE) ? va_arg(more, mode_t) : 0;                                \
        va_end(more);                                                                                                  \
        return Fails(OpeningCall(flags), path) ? -1 : REAL(function)(path, flags, mode);                               \
    }
// Programs built for large files call the names with 64, so both need a replacement or some calls
// would be missed.
OPEN(open)
OPEN(open64)

#define OPENAT(function)                                                                                               \
    int function(int folder, const char* path, int flags, ...)                                                         \
    {                                                                                                                  \
        va_list more;                                                                                                  \
        va_start(more, flags);                                                                                         \
        mode_t const mode = flags & (O_CREAT | __O_TMPFILE) ? va_arg(more, mode_t) : 0;                                \
        va_end(more);                                                                                                  \
        return Fails(OpeningCall(flags), path) ? -1 : REAL(function)(folder, path, flags, mode);                       \
    }
OPENAT(openat)
OPENAT(openat64)

#define FOPEN(function)                                                                                                \
    FILE* function(const char* path, const char* mode)                                                                 \
    {                                                                                                                  \
        return Fails(strpbrk(mode, "wa+") ? "create" : "open", path) ? nullptr : REAL(function)(path, mode);           \
    }
FOPEN(fopen)
FOPEN(fopen64)

DIR* opendir(const char* path)
{
    return Fails("list", path) ? nullptr : REAL(opendir)(path);
}

int rename(const char* from, const char* to) noexcept
{
    // Old and new name are joined, so a fault can name either of them.
    return Fails("rename", std::string(from) + " " + to) ? -1 : REAL(rename)(from, to);
}

// Counts as "exchange" whatever the flags say. Having a name apart from "rename" lets a fault
// forbid this call alone and so drive a program to its plain renames.
int renameat2(int from_folder, const char* from, int to_folder, const char* to, unsigned flags) noexcept
{
    return Fails("exchange", std::string(from) + " " + to) ? -1
                                                           : REAL(renameat2)(from_folder, from, to_folder, to, flags);
}

int mkdir(const char* path, mode_t mode) noexcept
{
    return Fails("mkdir", path) ? -1 : REAL(mkdir)(path, mode);
}

char* mkdtemp(char* path) noexcept
{
    // The name is still the pattern with its XXXXXX here, so a fault has to name the part before
    // that.
    return Fails("mkdir", path) ? nullptr : REAL(mkdtemp)(path);
}

int unlink(const char* path) noexcept
{
    return Fails("remove", path) ? -1 : REAL(unlink)(path);
}

int unlinkat(int folder, const char* path, int flags) noexcept
{
    // The path may be relative to the open folder, and only this part is compared, not the name of
    // the folder.
    return Fails("remove", path) ? -1 : REAL(unlinkat)(folder, path, flags);
}

int remove(const char* path) noexcept
{
    // The C library's own remove need not come through the unlink above, so it has a replacement,
    // too.
    return Fails("remove", path) ? -1 : REAL(remove)(path);
}

ssize_t write(int file, const void* bytes, size_t count)
{
    // The path is looked up anew at every write, as only the number of the file is known. A
    // failing call writes none of its bytes.
    return Fails("write", PathOf(file)) ? -1 : REAL(write)(file, bytes, count);
}

int chmod(const char* path, mode_t mode) noexcept
{
    return Fails("mode", path) ? -1 : REAL(chmod)(path, mode);
}

int fchmod(int file, mode_t mode) noexcept
{
    return Fails("mode", PathOf(file)) ? -1 : REAL(fchmod)(file, mode);
}

int fchmodat(int folder, const char* path, mode_t mode, int flags) noexcept
{
    return Fails("mode", path) ? -1 : REAL(fchmodat)(folder, path, mode, flags);
}

int posix_spawnp(pid_t* process, const char* program, const posix_spawn_file_actions_t* files,
    const posix_spawnattr_t* attributes, char* const arguments[], char* const variables[])
{
    // This function returns the error itself instead of -1, and Fails has just put it into errno.
    return Fails("start", program) ? errno
                                   : REAL(posix_spawnp)(process, program, files, attributes, arguments, variables);
}

int pthread_create(pthread_t* thread, const pthread_attr_t* attributes, void* (*run)(void*), void* argument) noexcept
{
    // Returns the error like posix_spawnp. A thread has no path, so the fixed word "new" takes its
    // place and a fault reads "thread new".
    return Fails("thread", "new") ? errno : REAL(pthread_create)(thread, attributes, run, argument);
}

int fsync(int file)
{
    // A failure skips the real call, so the data is not forced to the disk either.
    return Fails("sync", PathOf(file)) ? -1 : REAL(fsync)(file);
}
}
