#include "engine/files/files.h"

#include <mutex>

#include "engine/core/unicode.h"
#include "engine/files/system_path.h"
#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/strings.h"

/// Other threads run while the disk works. The arrays are arguments, so they stay where they are meanwhile.
namespace Engine::Hot {
namespace {

template <class Work>
auto Waiting(Thread& thread, Work&& work) {
  if constexpr (std::is_void_v<decltype(work())>) {
    Unlocked(thread, work);
  } else {
    decltype(work()) result{};
    Unlocked(thread, [&] { result = work(); });
    return result;
  }
}

std::string PathOf(StringObject* path) {
  if (!path) throw ArgumentNullException("path");
  if (path->length == 0) throw ArgumentException("Empty path name is not legal.");
  if (path->View().find(u'\0') != std::u16string_view::npos) throw ArgumentException("Illegal characters in path.");
  return Unicode::FromUtf16(path->View());
}

template <auto Function>
auto AtPath(Thread& thread, StringObject* path) {
  return Waiting(thread, [&] { return Function(PathOf(path)); });
}

template <auto Function>
void Between(Thread& thread, StringObject* from, StringObject* to, bool overwrite) {
  Waiting(thread, [&] { Function(PathOf(from), PathOf(to), overwrite); });
}

StringObject* Canonical(Thread& thread, StringObject* path) {
  return ToString(*thread.runtime.heap, AtPath<Files::Canonical>(thread, path));
}

void WriteAll(Thread& thread, StringObject* path, ArrayObject* bytes) {
  Waiting(thread, [&] { Files::WriteAll(PathOf(path), bytes->Items<uint8_t>()); });
}

/// Each path is followed by a NUL.
StringObject* List(Thread& thread, StringObject* folder, StringObject* pattern, bool deep, bool files, bool folders) {
  const std::string wanted = Unicode::FromUtf16(pattern->View());
  std::string all;
  for (const Files::Entry& entry : Waiting(thread, [&] { return Files::List(PathOf(folder), deep); })) {
    const std::string_view path = entry.path;
    if ((entry.isDirectory ? folders : files) && Files::Matches(NameOf(path), wanted)) {
      all.append(path).push_back('\0');
    }
  }
  return ToString(*thread.runtime.heap, Text(all));
}

void SetTimes(Thread& thread, StringObject* path, DateTime access, DateTime write) {
  Waiting(thread, [&] { Files::SetTimes(PathOf(path), access, write); });
}

void SetReadOnly(Thread& thread, StringObject* path, bool isReadOnly) {
  Waiting(thread, [&] { Files::SetReadOnly(PathOf(path), isReadOnly); });
}

const Natives disk(
    "System.IO.Disk",
    {{"HasFile", Native<AtPath<Files::FileExists>>},
     {"HasFolder", Native<AtPath<Files::DirectoryExists>>},
     {"Size", Native<AtPath<Files::Size>>},
     {"LastWriteTime", Native<AtPath<Files::LastWriteTime>>},
     {"LastAccessTime", Native<AtPath<Files::LastAccessTime>>},
     {"SetTimes", Native<SetTimes>},
     {"IsReadOnly", Native<AtPath<Files::IsReadOnly>>},
     {"SetReadOnly", Native<SetReadOnly>},
     {"CreateFolders", Native<AtPath<Files::CreateDirectories>>},
     {"DeleteFile", Native<AtPath<Files::DeleteFile>>},
     {"DeleteTree", Native<AtPath<Files::DeleteTree>>},
     {"Copy", Native<Between<Files::Copy>>},
     {"Move", Native<Between<Files::Move>>},
     {"Canonical", Native<Canonical>},
     {"WriteAll", Native<WriteAll>},
     {"List", Native<List>}});

/// A file that hot code forgets is closed when its object is collected.
struct OpenFile : Peer {
  StreamPtr stream;
  std::mutex mutex;
};

template <class Work>
auto WithFile(Thread& thread, Object* self, Work&& work) {
  const auto file = std::dynamic_pointer_cast<OpenFile>(thread.runtime.heap->PeerOf(*self));
  if (!file) throw InvalidOperationException("The file is not open.");
  return Waiting(thread, [&] {
    const std::scoped_lock lock(file->mutex);
    return work(*file->stream);
  });
}

void Open(Thread& thread, Object* self, StringObject* path, Files::Mode mode, Files::Access access) {
  const auto file = std::make_shared<OpenFile>();
  file->stream = Waiting(thread, [&] { return Files::Open(PathOf(path), mode, access); });
  thread.runtime.heap->Attach(*self, file);
}

int32_t Read(Thread& thread, Object* self, int64_t position, ArrayObject* bytes, int32_t start, int32_t count) {
  return WithFile(thread, self, [&](Stream& stream) {
    stream.SetPosition(position);
    return static_cast<int32_t>(stream.Read(Slice(bytes->Items<uint8_t>(), start, count)));
  });
}

void Write(Thread& thread, Object* self, int64_t position, ArrayObject* bytes, int32_t start, int32_t count) {
  WithFile(thread, self, [&](Stream& stream) {
    stream.SetPosition(position);
    stream.Write(Slice(bytes->Items<uint8_t>(), start, count));
  });
}

template <auto Member, class... Arguments>
auto Forward(Thread& thread, Object* self, Arguments... arguments) {
  return WithFile(thread, self, [&](Stream& stream) { return (stream.*Member)(arguments...); });
}

const Natives openFiles("System.IO.OpenFile",
                        {{"Open", Native<Open>},
                         {"Read", Native<Read>},
                         {"Write", Native<Write>},
                         {"get_Length", Native<Forward<&Stream::Length>>},
                         {"set_Length", Native<Forward<&Stream::SetLength, int64_t>>},
                         {"Flush", Native<Forward<&Stream::Flush>>},
                         {"Close", Native<Forward<&Stream::Close>>}});

}  // namespace
}  // namespace Engine::Hot
