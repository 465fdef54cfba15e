#pragma once

#include <cstdio>
#include <filesystem>
#include <stdexcept>
#include <string>

#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"

/// What a shell command prints. One that fails throws that.
inline std::string OutputOf(const std::string& command) {
  FILE* pipe = popen((command + " 2>&1").c_str(), "r");
  std::string output;
  char buffer[4096];
  while (size_t count = std::fread(buffer, 1, sizeof buffer, pipe)) output.append(buffer, count);
  if (pclose(pipe) != 0) throw std::runtime_error(command + " failed:\n" + output);
  return output;
}

/// The assembly that the compiler makes of these files and options, as an author would get it.
inline std::string CompileFiles(const std::string& arguments) {
  Engine::TemporaryFolder folder;
  const std::string assembly = (folder / "guest.dll").String();
  OutputOf("mcs -nologo -langversion:7.2 -warn:0 -out:" + assembly + " " + arguments);
  return std::string(Engine::ViewOf(Engine::Files::ReadAll(assembly)));
}

inline std::string CompileSource(std::string_view source, const std::string& options = "-target:library") {
  Engine::TemporaryFolder folder;
  const std::string file = (folder / "guest.cs").String();
  Engine::Files::WriteAll(file, Engine::BytesOf(source).Span());
  return CompileFiles(options + " " + file);
}

/// The assembly that C# compiles against to use whatever this program links. The program's line in CMakeLists.txt asks for it
/// with REFERENCE.
inline std::string ReferencePath() { return std::filesystem::read_symlink("/proc/self/exe").string() + ".dll"; }
inline std::string ReferenceOption() { return "'-r:" + ReferencePath() + "'"; }

/// A library that may use all of that: of one source, or of files.
inline std::string CompileGuest(std::string_view source) {
  return CompileSource(source, "-target:library " + ReferenceOption());
}
inline std::string CompileGuestFiles(const std::string& files) {
  return CompileFiles("-target:library " + ReferenceOption() + " " + files);
}
