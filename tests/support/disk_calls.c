/* Loaded into a program by LD_PRELOAD, to find out where its main thread waits for a disk. Each call for a
   path that begins with $WATCHED_DISK adds a line to the file $DISK_CALLS. */

#define _GNU_SOURCE

#include <dirent.h>
#include <dlfcn.h>
#include <errno.h>
#include <fcntl.h>
#include <stdarg.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/stat.h>
#include <unistd.h>

/* Adds one line with the call's name and the rest of the path. With WATCHED_DISK=/mnt/a, a stat of
   /mnt/a/b.txt gives "stat /b.txt". */
static void note(const char* call, const char* path) {
    const char* const disk = getenv("WATCHED_DISK");
    /* On Linux, only in the main thread is the thread's id equal to the process id. The path is
       compared as the caller wrote it, so a relative path isn't resolved first. */
    if (!disk || !path || getpid() != gettid() || strncmp(path, disk, strlen(disk)) != 0) return;
    /* The calls below may set errno. It is restored at the end, so that the program sees no trace
       of the logging. */
    const int error = errno;
    /* This library replaces fopen64 but not fopen, so the log can be opened without being noted
       itself. Mode "a" keeps the lines of earlier calls. */
    FILE* const calls = fopen(getenv("DISK_CALLS"), "a");
    if (calls) {
        fprintf(calls, "%s %s\n", call, path + strlen(disk));
        fclose(calls);
    }
    errno = error;
}

/* Defines a function that takes the place of the C library's one. RTLD_NEXT finds the definition
   that comes after this library, and the static pointer keeps it for later calls. One parameter
   must be called `path`, since that is the one that gets noted. */
#define WATCH(result, name, parameters, arguments)                   \
    result name parameters {                                         \
        static result(*original) parameters;                         \
        if (!original) *(void**)&original = dlsym(RTLD_NEXT, #name); \
        note(#name, path);                                           \
        return original arguments;                                   \
    }

/* Programs built for large files call the names that end in 64, so both kinds are needed. For
   rename, `path` is the new name. */
WATCH(int, stat, (const char* path, struct stat* status), (path, status))
WATCH(int, stat64, (const char* path, struct stat64* status), (path, status))
WATCH(int, lstat, (const char* path, struct stat* status), (path, status))
WATCH(int, lstat64, (const char* path, struct stat64* status), (path, status))
WATCH(int, access, (const char* path, int mode), (path, mode))
WATCH(int, mkdir, (const char* path, mode_t mode), (path, mode))
WATCH(int, unlink, (const char* path), (path))
WATCH(int, rename, (const char* from, const char* path), (from, path))
WATCH(DIR*, opendir, (const char* path), (path))
WATCH(FILE*, fopen64, (const char* path, const char* mode), (path, mode))

#define WATCH_OPEN(name)                                                                \
    int name(const char* path, int flags, ...) {                                        \
        static int (*original)(const char*, int, ...);                                  \
        if (!original) *(void**)&original = dlsym(RTLD_NEXT, #name);                    \
        note(#name, path);                                                              \
        va_list rest;                                                                   \
        va_start(rest, flags);                                                          \
        const mode_t mode = flags & (O_CREAT | __O_TMPFILE) ? va_arg(rest, mode_t) : 0; \
        va_end(rest);                                                                   \
        return original(path, flags, mode);                                             \
    }

WATCH_OPEN(open)
WATCH_OPEN(open64)
