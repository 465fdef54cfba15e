/*
 * Prepares log texts for comparing, storing and sending: it removes markup tags, unifies line
 * breaks, shortens stack frames and cuts long texts. The functions share no state and return new
 * text, or the input where nothing has to change. The parsing is done by hand on views that shrink
 * from the front or the back, and whatever doesn't fit a pattern is kept as it is.
 */
#include "host/diagnostics/logging/log_text.h"

#include "engine/core/unicode.h"

namespace Lumora::Nimbra::LogText {

using namespace Engine;

namespace {

constexpr size_t kLongestText = 4000;
constexpr size_t kNone = std::string_view::npos;
constexpr std::string_view kDigits = "0123456789";

// Consumes the beginning only on a match, so failed tries can be chained on the same view.
bool Skip(std::string_view& text, std::string_view beginning) {
  if (!text.starts_with(beginning)) return false;
  text.remove_prefix(beginning.size());
  return true;
}

/// The length of the tag that the text begins with, or 0 when there is none.
size_t TagLength(std::string_view text) {
  // The caller guarantees that the text begins with "<".
  std::string_view rest = text.substr(1);
  Skip(rest, "/");
  // Just the beginning of the name is compared, so "<int>" passes through "i" and is a tag of
  // length 5: "Pool<int>" becomes "Pool". A space ends the search, so "<b x>" is no tag.
  if (!Skip(rest, "b") && !Skip(rest, "i") && !Skip(rest, "size") && !Skip(rest, "color")) return 0;
  Skip(rest, "=");
  while (!rest.empty()) {
    const char32_t next = Unicode::Next(rest);
    if (next == '>') return text.size() - rest.size();
    if (!Unicode::IsLetterOrDigit(next) && std::u32string_view(U"_#'\"").find(next) == kNone) break;
  }
  return 0;
}

std::string WithoutTags(std::string_view text) {
  std::string plain;
  for (size_t open; (open = text.find('<')) != kNone;) {
    const size_t tag = TagLength(text.substr(open));
    // A "<" that opens no tag is copied, and the search goes on right behind it. For "a<b>c", "a"
    // is copied and four characters are skipped.
    plain += text.substr(0, tag ? open : open + 1);
    text.remove_prefix(open + std::max<size_t>(tag, 1));
  }
  return plain += text;
}

/// The last ":" that a digit follows.
size_t FindLineNumber(std::string_view line) {
  // Searches from the end: in "a.cs:42" the result is 4, the place of the colon.
  for (size_t at = line.size(); at-- > 1;) {
    if (line[at - 1] == ':' && kDigits.find(line[at]) != kNone) return at - 1;
  }
  return kNone;
}

/// Where the last ") [0x00012] in " begins and ends.
std::pair<size_t, size_t> FindOffset(std::string_view text) {
  constexpr std::string_view kOpen = ") [", kClose = "] in ";
  for (size_t close; (close = text.rfind(kClose)) != kNone;) {
    // Cutting here makes the next try look further left, so the loop must end.
    text = text.substr(0, close);
    const size_t digits = text.find_last_not_of("0123456789x") + 1;
    if (digits < close && text.substr(0, digits).ends_with(kOpen))
      return {digits - kOpen.size(), close + kClose.size()};
  }
  return {kNone, kNone};
}

/// All groups are greedy, so the pattern's parts are looked for from the right. Each leaves a character for its ".+".
std::string WithShortFrame(std::string_view line) {
  constexpr std::string_view kAt = "  at ";
  // "  at A.B (int x) [0x00012] in f.cs:42" becomes "at A.B (at f.cs:42)": the parameters and the
  // offset go, and so do the two leading spaces.
  const size_t at = line.find(kAt), colon = FindLineNumber(line);
  if (at == kNone || colon == kNone || colon < at + kAt.size() + 1) return std::string(line);
  const size_t method = at + kAt.size();
  const auto [offset, file] = FindOffset(line.substr(0, colon - 1));
  // An offset of 0 is ruled out first, since subtracting 1 would wrap around. The search stops one
  // character short of the bracket, so a frame with "()" stays unchanged.
  const size_t parameters = offset == kNone || offset == 0 ? kNone : line.substr(0, offset - 1).rfind(" (");
  if (parameters == kNone || parameters <= method) return std::string(line);
  const size_t end = std::min(line.find_first_not_of(kDigits, colon + 1), line.size());
  return fmt::format("{}at {} (at {}){}", line.substr(0, at), line.substr(method, parameters - method),
                     line.substr(file, end - file), line.substr(end));
}

}  // namespace

Text Plain(const Text& text) {
  if (text.View().find('<') == kNone && text.View().find('\r') == kNone) return text;
  // Pairs go first: replacing a lone "\r" before them would turn each "\r\n" into two line breaks.
  return Replaced(Replaced(WithoutTags(text), "\r\n", "\n"), "\r", "\n");
}

std::string WithShortFrames(std::string_view text) {
  std::string shortened;
  for (size_t end; (end = text.find('\n')) != kNone; text.remove_prefix(end + 1))
    (shortened += WithShortFrame(text.substr(0, end))) += '\n';
  // The last piece has no line break behind it, and gets none.
  return shortened += WithShortFrame(text);
}

Text Truncated(const Text& text, std::string_view marker) {
  const std::string_view kept = Unicode::FirstUnits(text, kLongestText);
  // The marker comes on top of the limit, so a cut text can be longer than `kLongestText`.
  return kept.size() == text.Length() ? text : Text(std::string(kept).append(marker));
}

std::string Replaced(std::string_view text, std::string_view what, std::string_view by) {
  std::string replaced;
  // `what` must not be empty: it would be found at 0 each time, and the loop would never end.
  // Inserted text isn't searched again.
  for (size_t at; (at = text.find(what)) != kNone; text.remove_prefix(at + what.size()))
    replaced.append(text.substr(0, at)).append(by);
  return replaced += text;
}

}  // namespace Lumora::Nimbra::LogText
