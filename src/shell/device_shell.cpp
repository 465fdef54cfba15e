/*
 * Answers the app's calls, which come either as a method name with arguments or as a URL with a
 * JSON payload. Both ways go through the same steps: record the call, look for an answer set by
 * `Run`, and only then use the built-in table of methods or paths. `_mutex` guards the recorder
 * and the set answers, and is released before a recorder or a built-in answer runs.
 */
#include "shell/device_shell.h"

#include <algorithm>

#include "shell/app_messages.h"
#include "shell/methods.h"
#include "shell/paths.h"

namespace Shell {

using namespace Engine;

namespace {

constexpr const char* kPlatformClass = "com.lumora.lmmodule.system.jni.PlatformSystem";
constexpr std::string_view kScheme = "lumora://";
constexpr const char* kMasked = "***";

// `Data` is JSON inside a text: false becomes "false", the text CN becomes "\"CN\"", and null
// becomes an empty text.
Text Reply(bool isSuccess, const Text& message, const Json& data) {
  return TextOf({{"Status", isSuccess ? 1 : 0},
                 {"Message", message.String()},
                 {"Data", data.is_null() ? std::string() : TextOf(data).String()}});
}

/// "lumora://path?payload"
struct Request {
  explicit Request(std::string_view url) {
    if (url.starts_with(kScheme)) url.remove_prefix(kScheme.size());
    const size_t end = url.find('?');
    path = url.substr(0, end);
    // "a/b" leaves the payload null, which means there is none. "a/b?" parses an empty text, which
    // gives a discarded value and is refused later.
    if (end != url.npos) payload = Parse(url.substr(end + 1));
  }

  Json Masked() const {
    // A payload that can't be parsed can't be searched for secrets either, so all of it is hidden.
    if (payload.is_discarded()) return kMasked;
    Json shown = payload;
    if (shown.contains("headers")) shown["headers"] = kMasked;
    if (path == "base/setKeyChain" && shown.contains("value")) shown["value"] = kMasked;
    return shown;
  }

  std::string path;
  Json payload;
};

/// Splits off the first word.
std::string_view TakeWord(std::string_view& text) {
  // Both searches may give `npos`, which `min` turns into the end of the text. From "reply  a/b
  // true" this takes "reply" and leaves "a/b true"; from a last word it leaves nothing.
  const size_t end = std::min(text.find(' '), text.size());
  const std::string_view word = text.substr(0, end);
  text.remove_prefix(std::min(text.find_first_not_of(' ', end), text.size()));
  return word;
}

/// JSON as it is written, and anything else as a text.
Json ReadArgument(std::string_view text) {
  if (text.empty()) return nullptr;
  Json read = Parse(text);
  return read.is_discarded() ? Json(std::string(text)) : read;
}

}  // namespace

// What the app holds as a class or an object: the shell together with the table of methods that
// may be called on it. It shares ownership, so the shell lives as long as the app keeps one.
class DeviceShell::Target : public NativeObject {
 public:
  Target(std::shared_ptr<DeviceShell> owner, std::span<const Method> offered)
      : shell(std::move(owner)), methods(offered) {}

  Value Call(const Text& method, const Array<Value>& arguments) override {
    return shell->Call(*this, method, arguments);
  }

  std::shared_ptr<DeviceShell> shell;
  std::span<const Method> methods;
};

NativeObjectPtr DeviceShell::FindClass(const Text& name) {
  if (name != kPlatformClass) return nullptr;
  return std::make_shared<Target>(shared_from_this(), PlatformMethods());
}
NativeObjectPtr DeviceShell::Activity() { return std::make_shared<Target>(shared_from_this(), ActivityMethods()); }

void DeviceShell::SetRecorder(Action<Text> recorder) {
  std::lock_guard lock(_mutex);
  // The old recorder ends up in the parameter, which is destroyed after the lock is released.
  std::swap(_recorder, recorder);
}

void DeviceShell::Record(const Text& line) {
  std::unique_lock lock(_mutex);
  // The copy is called without the lock, so a recorder may call the shell again or be replaced
  // meanwhile.
  const Action<Text> recorder = _recorder;
  lock.unlock();
  if (recorder) recorder(line);
}

Value DeviceShell::Call(const Target& target, const Text& name, const Array<Value>& arguments) {
  // This goes first, so that the record gets the path with its masked payload instead of the raw
  // URL.
  if (name == "openProtocol" && arguments.Span().size() == 1 && arguments[0].Is<Text>()) {
    return OpenProtocol(arguments[0].As<Text>());
  }
  Json shown = Json::array();
  for (const Value& argument : arguments) shown.push_back(JsonOf(argument));
  Record(TextOf({{"call", name.String()}, {"arguments", shown}}));

  // Names can be overloaded, so the arguments must fit too. This comes before the set answers: one
  // for an unknown method is never used.
  const auto found = std::ranges::find_if(
      target.methods, [&](const Method& method) { return method.name == name && method.Takes(arguments.Span()); });
  if (found == target.methods.end()) {
    throw NativeException(fmt::format("The native shell has no method {} for {}.", name, TextOf(shown)));
  }
  std::unique_lock lock(_mutex);
  if (const Text* reply = _replies.Find(name)) return ValueOf(Parse(*reply));
  lock.unlock();
  return found->answer ? found->answer(arguments.Span()) : Value();
}

Text DeviceShell::OpenProtocol(std::string_view url) {
  const Request request(url);
  Json line{{"call", request.path}};
  if (!request.payload.is_null()) line["payload"] = request.Masked();
  Record(TextOf(line));

  std::unique_lock lock(_mutex);
  // Unlike with methods, a set answer counts even for a path that isn't in the table.
  if (const Text* reply = _replies.Find(std::string_view(request.path))) return *reply;
  lock.unlock();
  const Path* path = FindPath(request.path);
  if (!path) return Reply(false, "There is no such path.", nullptr);
  if (request.payload.is_discarded()) return Reply(false, "The payload is no JSON.", nullptr);
  // A path refuses by throwing, and the app gets the message in a reply with status 0.
  try {
    return Reply(true, "", path->answer ? path->answer(request.payload) : Json());
  } catch (const Exception& error) {
    return Reply(false, error.Message(), nullptr);
  }
}

void DeviceShell::Run(std::string_view command) {
  std::string_view rest = command;
  const std::string_view verb = TakeWord(rest);
  const std::string name(TakeWord(rest));
  // The slash decides the stored form: "reply getLanguage zh" stores "\"zh\"", while "reply
  // base/getCountry CN" stores a whole reply with status 1.
  const bool isPath = name.find('/') != name.npos;
  const auto answer = [&](const Text& reply) {
    std::lock_guard lock(_mutex);
    _replies.Set(name, reply);
  };
  if (verb == "reply" && !name.empty()) {
    const Json data = ReadArgument(rest);
    answer(isPath ? Reply(true, "", data) : TextOf(data));
  } else if (verb == "refuse" && isPath) {
    answer(Reply(false, "", nullptr));
  } else if (verb == "raw" && isPath) {
    answer(rest);
  } else if (verb == "forget" && name.empty()) {
    std::lock_guard lock(_mutex);
    _replies.Clear();
  } else if (verb == "send" && !name.empty()) {
    const Json data = ReadArgument(rest);
    Text text;
    // A JSON text is sent without its quotes, and other JSON just as it was typed. Without data
    // the text stays absent.
    if (!data.is_null()) text = data.is_string() ? Text(data.get_ref<const std::string&>()) : Text(rest);
    Native::Send(AppMessages::kReceiver, name, text);
  } else {
    throw ArgumentException(fmt::format("The native shell doesn't understand '{}'.", command));
  }
}

}  // namespace Shell
