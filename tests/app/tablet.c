// Preloaded into the app, this makes the system behave as that of a tablet where a program can tell the difference.
#define _GNU_SOURCE
#include <dlfcn.h>
#include <errno.h>
#include <pthread.h>
#include <stdio.h>
#include <string.h>
#include <sys/stat.h>

static int refuse(const char* what) {
  fprintf(stderr, "tablet: refused %s\n", what);
  errno = EACCES;
  return -1;
}

// No app may make hard links, look at the folder of the sound card, or wait for what others write to the storage.
int link(const char* from, const char* to) { return refuse("link"); }
int linkat(int from_folder, const char* from, int to_folder, const char* to, int flags) { return refuse("linkat"); }
int syncfs(int file) { return refuse("syncfs"); }
int stat(const char* path, struct stat* found) {
  return strcmp(path, "/dev/snd") ? fstatat(-100, path, found, 0) : refuse(path);
}

// A phone call has the sound card at first.
void* alcOpenDevice(const char* name) {
  static int attempts = 0;
  if (++attempts < 3) return NULL;
  fprintf(stderr, "tablet: the sound card is free\n");
  return ((void* (*)(const char*))dlsym(RTLD_NEXT, "alcOpenDevice"))(name);
}

// The program runs on a thread that isn't the first.
typedef int Main(int, char**, char**);
static struct {
  Main* main;
  int count;
  char** arguments;
  char** environment;
  int code;
} program;

static void* run(void* unused) {
  program.code = program.main(program.count, program.arguments, program.environment);
  return unused;
}
static int begin(int count, char** arguments, char** environment) {
  program.count = count;
  program.arguments = arguments;
  program.environment = environment;
  pthread_t thread;
  pthread_create(&thread, NULL, &run, NULL);
  pthread_join(thread, NULL);
  return program.code;
}
int __libc_start_main(Main* main, int count, char** arguments, void (*init)(void), void (*fini)(void),
                      void (*loader_fini)(void), void* stack) {
  program.main = main;
  int (*real)(Main*, int, char**, void (*)(void), void (*)(void), void (*)(void), void*) =
      dlsym(RTLD_NEXT, "__libc_start_main");
  return real(&begin, count, arguments, init, fini, loader_fini, stack);
}
