/*
 * Carries out FiDi's static functions on top of one shared, replaceable provider, which
 * `SetInstance` installs. A call fetches the provider, lets it turn a path and its `PathType` into
 * a full path, and hands that on. Whole files are read and written here instead, on streams that
 * the provider opens; the asynchronous forms do this on a worker. The callback forms wrap the
 * asynchronous ones in `Deliver`. Without a provider, functions do nothing or give an empty
 * result, so one must be installed before they are of use.
 */
#include "host/services/fidi/fidi.h"

#include <algorithm>
#include <filesystem>
#include <string>

#include "engine/core/unicode.h"
#include "engine/files/closing.h"
#include "engine/tasks/workers.h"
#include "host/services/module.h"

namespace Pivra {

using namespace Engine;

namespace {

// Holds the provider that FiDi's functions share. The field may be empty, which is why the
// functions test what they get from it.
struct FiDiModule : Module {
  FiDiModule() : Module("FiDi") {}
  Replaceable<FiDi::IFileDirectoryProvider> provider;
  void CheckFields() const override { CheckNull(provider, "_provider"); }
};

// Callers keep the result in a local, so that resolving a path and working on it go to the same
// provider even if another is installed in between.
auto Provider() { return Use(&FiDiModule::provider); }

/// Never null, though a game's provider may give that for what it doesn't have.
StreamPtr Open(FiDi::IFileDirectoryProvider& provider, const Text& path, FiDi::PathType pathType, Files::Mode mode,
               Files::Access access) {
  // Resolved apart from the opening, so that the exception can name the full path instead of the
  // one the caller passed.
  const Text place = provider.GetPathByPathMode(path, pathType);
  if (StreamPtr file = provider.Open(place, mode, access)) return file;
  throw FileNotFoundException(fmt::format("Could not find file \"{}\"", place), place);
}

StreamPtr OpenForReading(FiDi::IFileDirectoryProvider& provider, const Text& path, FiDi::PathType pathType) {
  return Open(provider, path, pathType, Files::Mode::Existing, Files::Access::Read);
}

Bytes ReadBytes(Stream& file) { return file.ReadToEnd(); }
// The bytes are a temporary that lives until the whole return expression is done, so the view of
// them stays valid while it is decoded.
Text ReadText(Stream& file) { return Unicode::Decode(ViewOf(file.ReadToEnd())); }
// Builds on `ReadText`, so a byte-order mark counts here too, and the whole file is in memory
// before it is split.
FiDi::Texts ReadLines(Stream& file) { return FiDi::Texts(std::span<const Text>(Unicode::SplitLines(ReadText(file)))); }

// The common frame of the blocking readers; `read` decides what becomes of the stream. T must be
// able to hold null, the answer without a provider.
template <class T>
T Read(const Text& path, FiDi::PathType pathType, T (*read)(Stream&)) {
  auto provider = Provider();
  if (!provider) return nullptr;
  StreamPtr file = OpenForReading(*provider, path, pathType);
  // The temporary `Closing` lives until `read` has returned or thrown, so the stream is closed
  // either way. It only gets a raw pointer; `file` keeps the stream itself alive.
  return read(*Closing(file.get()));
}

// Takes `path` by value, because a coroutine may outlive what a reference parameter refers to.
template <class T>
Task<T> ReadAsync(Text path, FiDi::PathType pathType, T (*read)(Stream&)) {
  auto provider = Provider();
  if (!provider) co_return nullptr;
  StreamPtr file = OpenForReading(*provider, path, pathType);
  // The file is already open at this point; only reading, decoding and closing go to the worker.
  // The lambda has its own copy of the stream pointer. Nothing but the return follows, so it
  // doesn't matter on which thread the coroutine goes on.
  co_return co_await Workers::Run([file, read] { return read(*Closing(file.get())); }).OnAnyThread();
}

enum class Place { Start, End };  ///< At the start, the old content goes.

// The line feed puts texts that are appended later on lines of their own: writing "a" and then
// appending "b" leaves "a\nb\n".
Bytes LineOf(const Text& text) { return BytesOf(text + "\n"); }
// The last line gets its line feed too: {"a", "b"} becomes the four bytes a, LF, b, LF. An empty
// list gives empty content.
Bytes LinesOf(const std::vector<Text>& lines) {
  std::string content;
  for (const Text& line : lines) content.append(line).push_back('\n');
  return BytesOf(content);
}

StreamPtr OpenForWriting(FiDi::IFileDirectoryProvider& provider, const Text& path, FiDi::PathType pathType,
                         const Bytes& content) {
  if (content == nullptr) throw ArgumentNullException("content");  // before it costs what the file holds
  // Opening doesn't drop the old content, so the same call serves replacing and appending.
  // `WriteAndClose` tells the two apart.
  return Open(provider, path, pathType, Files::Mode::OpenOrCreate, Files::Access::Write);
}

void WriteAndClose(const StreamPtr& file, const Bytes& content, Place place) {
  // Comes first, so that the stream is closed also when changing the length or writing throws.
  Closing closing(file.get());
  // Without this, writing 3 bytes over a file of 10 would leave the last 7 old bytes behind them.
  if (place == Place::Start) file->SetLength(0);
  else file->SetPosition(file->Length());
  file->Write(content.Span());
}

// Null content is only noticed in `OpenForWriting`, so without a provider it isn't reported.
void Write(const Text& path, FiDi::PathType pathType, const Bytes& content, Place place) {
  if (auto provider = Provider()) WriteAndClose(OpenForWriting(*provider, path, pathType, content), content, place);
}

Task<> WriteAsync(Text path, FiDi::PathType pathType, Bytes content, Place place) {
  auto provider = Provider();
  if (!provider) co_return;
  StreamPtr file = OpenForWriting(*provider, path, pathType, content);
  // The file was opened before the worker starts and stays open until the worker is done with it.
  // The lambda holds the stream and the content, which the worker needs.
  co_await Workers::Run([file, content, place] { WriteAndClose(file, content, place); }).OnAnyThread();
}

/// Hands on what comes out of `work`, on the thread that called this when that is the main one.
template <class Work, class... Result>
Task<> Deliver(Work work, Action<Result...> onComplete) {
  // Awaiting a `Task<>` gives no value that could be stored, so work without a result needs a
  // branch of its own, and the other one must not be compiled for it.
  if constexpr (sizeof...(Result) == 0) {
    // An exception from the work leaves the coroutine here, before the callback. That includes one
    // thrown by the call itself, before there is a task to await.
    co_await work();
    if (onComplete) onComplete();
  } else {
    auto result = co_await work();
    // The callback may be empty; the work has been done all the same.
    if (onComplete) onComplete(std::move(result));
  }
}

}  // namespace

void FiDi::SetInstance(std::shared_ptr<IFileDirectoryProvider> provider) {
  Install(&FiDiModule::provider, std::move(provider));
}

Text FiDi::GetAbsolutePath(const Text& path, PathType pathType) {
  // An installed provider is enough, so nothing is reported for want of a bootstrapper.
  auto& module = Touched<FiDiModule>();
  auto provider = module.provider.Get();
  // Only an empty field leads to the usual way, and that may give null as well.
  if (!provider) provider = Provider();
  return provider ? provider->GetPathByPathMode(path, pathType) : nullptr;
}
// The path goes to the provider as it is, with no `PathType` to resolve, so it must already be
// absolute.
bool FiDi::IsStreamingAssetPath(const Text& absPath) {
  auto provider = Provider();
  return provider && provider->IsStreamingAssetPath(absPath);
}
FiDi::ExistsResult FiDi::Exists(const Text& path, PathType pathType) {
  auto provider = Provider();
  // The default result is neither file nor folder, so without a provider each path looks missing.
  return provider ? provider->Exists(provider->GetPathByPathMode(path, pathType)) : ExistsResult();
}

void FiDi::Delete(const Text& path, PathType pathType) {
  if (auto provider = Provider()) provider->Delete(provider->GetPathByPathMode(path, pathType));
}
// This is no coroutine: the path is resolved within the call, and the provider's own task is
// handed back. Without a provider the caller gets a completed task and can await it just the same.
Task<> FiDi::DeleteAsync(const Text& path, PathType pathType) {
  auto provider = Provider();
  return provider ? provider->DeleteAsync(provider->GetPathByPathMode(path, pathType)) : Task<>::Completed();
}

void FiDi::Copy(const Text& from, const Text& to, PathType fromPathType, PathType toPathType) {
  if (auto provider = Provider()) {
    // Each path is resolved with its own type, so a copy can lead from `StreamingAssets` to
    // `TempPath`, for example.
    provider->Copy(provider->GetPathByPathMode(from, fromPathType), provider->GetPathByPathMode(to, toPathType));
  }
}
Task<> FiDi::CopyAsync(const Text& from, const Text& to, PathType fromPathType, PathType toPathType) {
  auto provider = Provider();
  if (!provider) return Task<>::Completed();
  return provider->CopyAsync(
      provider->GetPathByPathMode(from, fromPathType), provider->GetPathByPathMode(to, toPathType));
}
void FiDi::CopyCallback(const Text& from, const Text& to, Action<> onComplete, PathType fromPathType,
                        PathType toPathType) {
  // `[=]` copies the paths, which the caller may drop once this returns. `Deliver` takes the
  // lambda by value, so the copies last as long as its coroutine. `onComplete` isn't used in the
  // lambda and so isn't captured; moving it in the same call takes nothing from the lambda. The
  // other callback forms rely on this too.
  Forget(Deliver([=] { return CopyAsync(from, to, fromPathType, toPathType); }, std::move(onComplete)));
}

void FiDi::Move(const Text& from, const Text& to, PathType fromPathType, PathType toPathType) {
  if (auto provider = Provider()) {
    provider->Move(provider->GetPathByPathMode(from, fromPathType), provider->GetPathByPathMode(to, toPathType));
  }
}
Task<> FiDi::MoveAsync(const Text& from, const Text& to, PathType fromPathType, PathType toPathType) {
  auto provider = Provider();
  if (!provider) return Task<>::Completed();
  return provider->MoveAsync(
      provider->GetPathByPathMode(from, fromPathType), provider->GetPathByPathMode(to, toPathType));
}
void FiDi::MoveCallback(const Text& from, const Text& to, Action<> onComplete, PathType fromPathType,
                        PathType toPathType) {
  Forget(Deliver([=] { return MoveAsync(from, to, fromPathType, toPathType); }, std::move(onComplete)));
}

FiDi::Texts FiDi::ReadAllLines(const Text& path, PathType pathType) { return Read(path, pathType, &ReadLines); }
Task<FiDi::Texts> FiDi::ReadAllLinesAsync(const Text& path, PathType pathType) {
  if (!Provider()) return Task<Texts>::Completed(nullptr);
  // Unlike `ReadAllBytesAsync`, this runs the whole blocking call on the worker, opening the file
  // included. The test above only spares the worker; `ReadAllLines` fetches the provider again and
  // tests it for itself.
  return Workers::Run([=] { return ReadAllLines(path, pathType); });
}
void FiDi::ReadAllLinesCallback(const Text& path, Action<Texts> onComplete, PathType pathType) {
  Forget(Deliver([=] { return ReadAllLinesAsync(path, pathType); }, std::move(onComplete)));
}

void FiDi::WriteAllLines(const Text& path, const std::vector<Text>& lines, PathType pathType) {
  Write(path, pathType, LinesOf(lines), Place::Start);
}
Task<> FiDi::WriteAllLinesAsync(const Text& path, const std::vector<Text>& lines, PathType pathType) {
  if (!Provider()) return Task<>::Completed();
  // The lambda has its own copy of the list, so the caller may change the original at once.
  // Joining the lines happens on the worker.
  return Workers::Run([=] { WriteAllLines(path, lines, pathType); });
}
void FiDi::WriteAllLinesCallback(const Text& path, const std::vector<Text>& lines, Action<> onComplete,
                                 PathType pathType) {
  Forget(Deliver([=] { return WriteAllLinesAsync(path, lines, pathType); }, std::move(onComplete)));
}

// Nothing is put between the old content and the first new line: if the file ends in "x" without a
// line feed, appending {"a"} makes that "xa\n".
void FiDi::AppendAllLines(const Text& path, const std::vector<Text>& lines, PathType pathType) {
  Write(path, pathType, LinesOf(lines), Place::End);
}
Task<> FiDi::AppendAllLinesAsync(const Text& path, const std::vector<Text>& lines, PathType pathType) {
  if (!Provider()) return Task<>::Completed();
  return Workers::Run([=] { AppendAllLines(path, lines, pathType); });
}
void FiDi::AppendAllLinesCallback(const Text& path, const std::vector<Text>& lines, Action<> onComplete,
                                  PathType pathType) {
  Forget(Deliver([=] { return AppendAllLinesAsync(path, lines, pathType); }, std::move(onComplete)));
}

Bytes FiDi::ReadAllBytes(const Text& path, PathType pathType) { return Read(path, pathType, &ReadBytes); }
Task<Bytes> FiDi::ReadAllBytesAsync(const Text& path, PathType pathType) {
  return ReadAsync(path, pathType, &ReadBytes);
}
void FiDi::ReadAllBytesCallback(const Text& path, Action<Bytes> onComplete, PathType pathType) {
  Forget(Deliver([=] { return ReadAllBytesAsync(path, pathType); }, std::move(onComplete)));
}

// Bytes are written just as they are, without the line feed that texts get.
void FiDi::WriteAllBytes(const Text& path, const Bytes& bytes, PathType pathType) {
  Write(path, pathType, bytes, Place::Start);
}
Task<> FiDi::WriteAllBytesAsync(const Text& path, const Bytes& bytes, PathType pathType) {
  return WriteAsync(path, pathType, bytes, Place::Start);
}
void FiDi::WriteAllBytesCallback(const Text& path, const Bytes& bytes, Action<> onComplete, PathType pathType) {
  Forget(Deliver([=] { return WriteAllBytesAsync(path, bytes, pathType); }, std::move(onComplete)));
}

Text FiDi::ReadAllText(const Text& path, PathType pathType) { return Read(path, pathType, &ReadText); }
Task<Text> FiDi::ReadAllTextAsync(const Text& path, PathType pathType) { return ReadAsync(path, pathType, &ReadText); }
void FiDi::ReadAllTextCallback(const Text& path, Action<Text> onComplete, PathType pathType) {
  Forget(Deliver([=] { return ReadAllTextAsync(path, pathType); }, std::move(onComplete)));
}

void FiDi::WriteAllText(const Text& path, const Text& text, PathType pathType) {
  Write(path, pathType, LineOf(text), Place::Start);
}
// The text becomes bytes during this call, and only the writing is left to the worker.
Task<> FiDi::WriteAllTextAsync(const Text& path, const Text& text, PathType pathType) {
  return WriteAsync(path, pathType, LineOf(text), Place::Start);
}
void FiDi::WriteAllTextCallback(const Text& path, const Text& text, Action<> onComplete, PathType pathType) {
  Forget(Deliver([=] { return WriteAllTextAsync(path, text, pathType); }, std::move(onComplete)));
}

void FiDi::AppendAllText(const Text& path, const Text& text, PathType pathType) {
  Write(path, pathType, LineOf(text), Place::End);
}
Task<> FiDi::AppendAllTextAsync(const Text& path, const Text& text, PathType pathType) {
  return WriteAsync(path, pathType, LineOf(text), Place::End);
}
void FiDi::AppendAllTextCallback(const Text& path, const Text& text, Action<> onComplete, PathType pathType) {
  Forget(Deliver([=] { return AppendAllTextAsync(path, text, pathType); }, std::move(onComplete)));
}

// Hands on what `SmartOpen` gives, also null, where the helper for whole files would throw.
// Nothing here closes the stream; that is up to the caller.
StreamPtr FiDi::Open(const Text& path, bool createIfNotExists, PathType pathType) {
  auto provider = Provider();
  return provider ? provider->SmartOpen(provider->GetPathByPathMode(path, pathType), createIfNotExists) : nullptr;
}
void FiDi::Create(const Text& path, PathType pathType) {
  if (auto provider = Provider()) provider->CreateFile(provider->GetPathByPathMode(path, pathType));
}

void FiDi::CreateDirectory(const Text& path, PathType pathType) {
  if (auto provider = Provider()) provider->CreateDirectory(provider->GetPathByPathMode(path, pathType));
}
void FiDi::CreateParentDirectory(const Text& path, PathType pathType) {
  auto provider = Provider();
  if (!provider) return;
  const std::filesystem::path file(provider->GetPathByPathMode(path, pathType).View());
  // The last part is cut off after resolving: "/data/shop/state.json" asks for "/data/shop". A
  // path that ends in a slash only loses the slash, so "/data/shop/" gives the same folder.
  provider->CreateDirectory(file.parent_path().string());
}
void FiDi::ClearDirectory(const Text& path, PathType pathType) {
  auto provider = Provider();
  if (!provider) return;
  const Text folder = provider->GetPathByPathMode(path, pathType);
  // This must come before the deletion, which would remove a file just as well as a folder.
  if (provider->Exists(folder).IsFile()) throw IOException("目标地址是一个已存在的文件，而非目录");
  provider->Delete(folder);
  // `Delete` may report a failure on the console only, so the folder is looked up again. Otherwise
  // the call would seem to succeed with old content still there.
  if (provider->Exists(folder)) throw IOException(fmt::format("The folder can't be emptied. Path {}", folder));
  provider->CreateDirectory(folder);
}

// The shorter forms fill in "*" and then `TopDirectoryOnly`, and end in the longest one, which
// alone asks the provider.
FiDi::Texts FiDi::GetDirectories(const Text& path, PathType pathType) { return GetDirectories(path, "*", pathType); }
FiDi::Texts FiDi::GetDirectories(const Text& path, const Text& searchPattern, PathType pathType) {
  return GetDirectories(path, searchPattern, SearchOption::TopDirectoryOnly, pathType);
}
FiDi::Texts FiDi::GetDirectories(const Text& path, const Text& searchPattern, SearchOption option, PathType pathType) {
  auto provider = Provider();
  return provider ? provider->GetDirectories(provider->GetPathByPathMode(path, pathType), searchPattern, option)
                  : nullptr;
}

// The same chain as for `GetDirectories`, with the same defaults.
FiDi::Texts FiDi::GetFiles(const Text& path, PathType pathType) { return GetFiles(path, "*", pathType); }
FiDi::Texts FiDi::GetFiles(const Text& path, const Text& searchPattern, PathType pathType) {
  return GetFiles(path, searchPattern, SearchOption::TopDirectoryOnly, pathType);
}
FiDi::Texts FiDi::GetFiles(const Text& path, const Text& searchPattern, SearchOption option, PathType pathType) {
  auto provider = Provider();
  return provider ? provider->GetFiles(provider->GetPathByPathMode(path, pathType), searchPattern, option) : nullptr;
}

int64_t FiDi::GetFileSize(const Text& path, PathType pathType, SizeUnit sizeUnit) {
  auto provider = Provider();
  if (!provider) return 0;
  const int64_t bytes = provider->GetFileSize(provider->GetPathByPathMode(path, pathType));
  // Shifting by the unit's value divides and drops the rest: 3500000 bytes in `MegaBytes` are
  // 3500000 >> 20 = 3, and 1500 bytes are 0. The clamp is for numbers cast to the enum, as
  // shifting 64 bits by a negative count or by more than 63 is undefined.
  return bytes >> std::clamp(static_cast<int32_t>(sizeUnit), 0, 63);
}

Text FiDi::GetHash(const Text& path, FileHashType hashType, PathType pathType) {
  auto provider = Provider();
  // There is no `Closing` here, because the provider's `GetHash` reads the stream and closes it.
  return provider ? provider->GetHash(OpenForReading(*provider, path, pathType), hashType) : nullptr;
}
Text FiDi::GetHash(const StreamPtr& stream, FileHashType hashType) {
  auto provider = Provider();
  return provider ? provider->GetHash(stream, hashType) : nullptr;
}
Task<Text> FiDi::GetHashAsync(const Text& path, FileHashType hashType, PathType pathType) {
  auto provider = Provider();
  if (!provider) return Task<Text>::Completed(nullptr);
  return provider->GetHashAsync(OpenForReading(*provider, path, pathType), hashType);
}
Task<Text> FiDi::GetHashAsync(const StreamPtr& stream, FileHashType hashType) {
  auto provider = Provider();
  return provider ? provider->GetHashAsync(stream, hashType) : Task<Text>::Completed(nullptr);
}
void FiDi::GetHashCallback(const Text& path, Action<Text> onComplete, FileHashType hashType, PathType pathType) {
  Forget(Deliver([=] { return GetHashAsync(path, hashType, pathType); }, std::move(onComplete)));
}
void FiDi::GetHashCallback(const StreamPtr& stream, Action<Text> onComplete, FileHashType hashType) {
  // The lambda shares the stream, so it stays alive until the hash is done even if the caller lets
  // go of it.
  Forget(Deliver([=] { return GetHashAsync(stream, hashType); }, std::move(onComplete)));
}

Text FiDi::ExistsResult::ToText() const {
  // Goes through `Value` to get "True" and "False"; fmt would write a bool in lower case.
  auto name = [](bool value) { return Value(value).ToText(); };
  return fmt::format(
      "Overall: {}, IsFile: {}, IsDirectory: {}", name(_isFile || _isDirectory), name(_isFile), name(_isDirectory));
}

}  // namespace Pivra
