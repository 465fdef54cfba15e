/*
 * A message becomes one console line here: the content is turned into text, coloured if asked,
 * given the logger's name, and passed to the handler or, without one, to the console. Lines that
 * carry an error object take their text from it instead, with neither name nor colour.
 */
#include "host/diagnostics/logging/engine_console_logger.h"

#include <cmath>

#include "host/diagnostics/logging/log_text.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;

namespace {

// Clamps to 0..255 so that each channel fits two hex digits: 0.5 gives 128, and 2.0 gives 255. NaN
// fails the comparison and gives 0.
long Channel(float part) { return part > 0 ? std::lround(std::min(part, 1.f) * 255) : 0; }

Text Tagged(std::string_view tag, const Text& text) {
  if (tag.empty()) return text;
  return Text::Make(tag.size() + 2 + text.Length(), [&](char* out) {
    for (std::string_view piece : {tag, std::string_view(": "), text.View()}) out += piece.copy(out, piece.size());
  });
}

}  // namespace

Text EngineConsoleLogger::Stringify(const Value& content, const Color& color) {
  // A default colour stands for no colour; such text keeps its line breaks as they are.
  if (color == Color()) return Console::TextOf(content);
  // Otherwise the closing tag would land between "\r" and "\n". For a text of one line, `end` is
  // its size and nothing follows the tag.
  const std::string text = Lumora::Nimbra::LogText::Replaced(Console::TextOf(content), "\r\n", "\n");
  const size_t end = std::min(text.find('\n'), text.size());
  return fmt::format("<color=\"#{:02X}{:02X}{:02X}\">{}</color>{}", Channel(color.r), Channel(color.g),
                     Channel(color.b), text.substr(0, end), text.substr(end));
}

void EngineConsoleLogger::Write(Log::LogLevel level, const Value& content, const Color& color) {
  using enum Console::Level;
  // The level is the index, so it must be one of the first four; `None` isn't a level to write
  // with.
  static constexpr Console::Level kLevels[] = {Info, Warning, Error, Exception};
  Console::Line line{kLevels[static_cast<size_t>(level)]};
  if (line.level == Exception) line.error = content.As<ErrorPtr>();
  line.text = line.error ? line.error->ToText() : Tagged(_name, Stringify(content, color));
  if (_engineLogger) _engineLogger(line);
  else Console::Write(line);
}

std::shared_ptr<EngineConsoleLogger> EngineConsoleLoggerFactory::Create(const Text& name,
                                                                        Log::LogLevel logLevel) const {
  if (name.IsEmpty() && !_nullNameEnabled) throw ArgumentNullException("name");
  // The handler is copied into the logger, so setting another one later affects new loggers alone.
  return std::make_shared<EngineConsoleLogger>(name, logLevel, EngineLogger);
}

}  // namespace Pivra::Impl::Log::Default
