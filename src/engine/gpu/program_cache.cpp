/*
 * Keeps linked programs as files and loads them again, which saves compiling. `FileFor` derives
 * the path from the driver and the shader texts, `Load` checks a file before the driver sees it,
 * and `Save` takes the bytes from the driver and leaves the writing to a worker. With a null path,
 * `Load` returns 0 and `Save` does nothing.
 */
#include "engine/gpu/program_cache.h"

#include <cstring>

#include <fmt/format.h>

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "engine/files/atomic_file.h"
#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/tasks/workers.h"

namespace Engine::Gpu {
namespace {

/// What a file begins with. The driver's own bytes follow.
struct Head {
  // Covers the bytes behind the head, not `format`.
  uint32_t checksum;
  GLenum format;
};

uint32_t ChecksumOf(std::span<const uint8_t> bytes) {
  uint32_t checksum = 0;
  std::memcpy(&checksum, Digest::Of(Digest::Kind::Crc32, bytes).Data(), sizeof checksum);
  return checksum;
}

/// Whoever updates the app or the driver gets other names, so old files are dropped when there are too many.
void Write(const Text& file, const Bytes& content) {
  constexpr size_t kMostFiles = 1000;
  Files::CreateParent(file);
  // "cache/shaders/ab12" gives "cache/shaders".
  const std::string folder(file.View().substr(0, file.View().rfind('/')));
  if (Files::List(folder, false).size() >= kMostFiles) {
    Files::DeleteTree(folder);
    // The folder has just gone with its files, so it's made again.
    Files::CreateParent(file);
  }
  AtomicFile whole(file);  // somebody may look for it meanwhile
  whole.Content().Write(content.Span());
  whole.Commit();  // a file that a power cut damages costs only its own time, so nobody waits for the storage
}

}  // namespace

Text ProgramCache::FileFor(std::span<const std::string> texts) {
  // Asked once, at the first call, which therefore needs a current OpenGL context. Some drivers
  // offer no binary formats at all.
  static const bool canKeep = [] {
    GLint formats = 0;
    glGetIntegerv(GL_NUM_PROGRAM_BINARY_FORMATS, &formats);
    return formats > 0 && !App::PersistentDataPath().IsEmpty();
  }();
  if (!canKeep) return {};
  Digest::Digester digester(Digest::Kind::Sha1);
  auto add = [&](std::string_view text) { digester.Add({reinterpret_cast<const uint8_t*>(text.data()), text.size()}); };
  // A binary fits only the driver that made it, so another driver or version has to lead to
  // another name.
  for (const GLenum part : {GL_VENDOR, GL_RENDERER, GL_VERSION}) add(reinterpret_cast<const char*>(glGetString(part)));
  for (const std::string& text : texts) add(text);
  return fmt::format("{}/shaders/{}", App::TemporaryCachePath(), Digest::Hex(digester.Finish().Span()));
}

GLuint ProgramCache::Load(const Text& file) {
  if (file == nullptr || !Files::FileExists(file)) return 0;
  try {
    const Bytes content = Files::ReadAll(file);
    Head head;
    // A file that ends with the head holds no program.
    if (content.Length() <= sizeof head) return 0;
    std::memcpy(&head, content.Data(), sizeof head);
    const auto binary = content.Span().subspan(sizeof head);
    if (head.checksum != ChecksumOf(binary)) return 0;
    const GLuint program = glCreateProgram();
    glProgramBinary(program, head.format, binary.data(), static_cast<GLsizei>(binary.size()));
    // A driver may refuse even undamaged bytes, and only the link status tells. The result is then
    // 0, as for a missing file.
    GLint isLinked = GL_FALSE;
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (isLinked) return program;
    glDeleteProgram(program);
  } catch (const IOException& error) {
    Console::Warning(error.Message());
  }
  return 0;
}

void ProgramCache::Save(const Text& file, GLuint program) {
  // Stays 0 without a file, so one check covers this and a driver that has no binary to give.
  GLint size = 0;
  if (file != nullptr) glGetProgramiv(program, GL_PROGRAM_BINARY_LENGTH, &size);
  if (size <= 0) return;
  Head head{};
  Bytes content(sizeof head + static_cast<size_t>(size));
  const auto binary = content.Span().subspan(sizeof head);
  // Needs the OpenGL context, so it happens here and not in the worker.
  glGetProgramBinary(program, size, nullptr, &head.format, binary.data());
  head.checksum = ChecksumOf(binary);
  std::memcpy(content.Data(), &head, sizeof head);
  // The job captures by value because it may run after this call has returned.
  Workers::Post([file, content] {
    try {
      Write(file, content);
    } catch (const Exception& error) {
      Console::Warning(fmt::format("A compiled shader can't be kept. {}", error.Message()));
    }
  });
}

}  // namespace Engine::Gpu
