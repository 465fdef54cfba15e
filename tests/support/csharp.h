#pragma once

#include <cstdio>
#include <filesystem>
#include <span>
#include <stdexcept>
#include <string>

#include <wordexp.h>

#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "support/made_once.h"

/// What a shell command prints. One that fails throws that.
inline std::string OutputOf(const std::string& command) {
  FILE* pipe = popen((command + " 2>&1").c_str(), "r");
  std::string output;
  char buffer[4096];
  while (size_t count = std::fread(buffer, 1, sizeof buffer, pipe)) output.append(buffer, count);
  if (pclose(pipe) != 0) throw std::runtime_error(command + " failed:\n" + output);
  return output;
}

/// A command's arguments, with the contents of the files that they name in place of where these lie.
inline std::string WithContents(const std::string& arguments) {
  std::string all;
  wordexp_t words;
  if (wordexp(arguments.c_str(), &words, WRDE_NOCMD) != 0) throw std::runtime_error("Can't read " + arguments);
  for (const std::string word : std::span(words.we_wordv, words.we_wordc)) {
    const size_t option = word.starts_with('-') ? word.find(':') + 1 : 0;
    const std::filesystem::path file = word.substr(option);
    if (std::filesystem::is_regular_file(file)) {
      all += word.substr(0, option) + file.filename().string() + "\n";
      all += Engine::ViewOf(Engine::Files::ReadAll(file.string()));
    } else {
      all += word + "\n";
    }
  }
  wordfree(&words);
  return all;
}

/// The assembly that the compiler makes of these files and options, as an author would get it.
inline std::string CompileFiles(const std::string& arguments) {
  const std::string assembly = MadeOnce(WithContents(arguments), "guest.dll", [&](const std::string& path) {
    OutputOf("mcs -nologo -langversion:7.2 -warn:0 -out:" + path + " " + arguments);
  });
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
