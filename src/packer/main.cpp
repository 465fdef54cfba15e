/*
 * Runs the packer from the command line. ReadOrder turns the arguments into an order, Pack or
 * PackBuiltIn carries it out, and main prints the outcome: the game to the standard output,
 * warnings and mistakes to the error output. The exit code is 0 for success, 1 for mistakes in the
 * folder and 2 for anything thrown, wrong arguments included.
 */
#include <iostream>
#include <map>
#include <span>

#include "engine/core/exception.h"
#include "engine/files/files.h"
#include "packer/pack.h"

namespace Disk = Engine::Files;

namespace {

constexpr const char* kUsage = R"(nimbra-packer FOLDER OUT --reference FILE [options]
nimbra-packer --built-in FOLDER OUT

  Packs an author's folder of scenes, pictures, sounds and C#. OUT/subapp/ID is the game as it lies on a device; for the
  id "main" it is OUT/app-launch. All of OUT is what a web server offers. With mistakes in the folder nothing is written.

  --reference FILE  the assembly of what the host offers to C#
  --package FILE    the app package, whose built-in assets scenes may use
  --with FOLDER     more C#, laid out like the game's; may be given several times
  --url URL         where the web server shows OUT, for apps that can't find the archives by where they lie in OUT
  --project CODE    the app's project code, for the id "main"
  --built-in        only converts the assets that ship with the app, one file each
)";

Packer::Order ReadOrder(std::span<char*> given) {
  Packer::Order order;
  // Filled from the back, so the first free argument is the folder and the second is OUT. What is
  // left at the end is missing.
  std::vector<std::string*> places{&order.out, &order.folder};
  const std::map<std::string_view, std::string*> options{
      {"--reference", &order.reference},
      {"--package", &order.package},
      {"--url", &order.url},
      {"--project", &order.project}};
  for (size_t i = 0; i < given.size(); ++i) {
    const std::string_view name = given[i];
    if (!name.starts_with("--")) {
      if (places.empty()) throw Engine::ArgumentException(fmt::format("{} is one folder too many.", name));
      *places.back() = name;
      places.pop_back();
      continue;
    }
    ++i;
    // Each option takes the next argument as its value. In "--url --project X" the value of --url
    // is missing, and this says so instead of taking "--project" for it.
    if (i == given.size() || std::string_view(given[i]).starts_with("--"))
      throw Engine::ArgumentException(fmt::format("{} needs a value.", name));
    // This one adds up; of the other options the last value given counts.
    if (name == "--with") order.with.emplace_back(given[i]);
    else if (const auto option = options.find(name); option != options.end()) *option->second = given[i];
    else throw Engine::ArgumentException(fmt::format("{} is no option.", name));
  }
  if (!places.empty() || order.reference.empty())
    throw Engine::ArgumentException("It needs FOLDER, OUT and --reference; --help tells more.");
  if (!Disk::DirectoryExists(order.folder)) {
    throw Engine::ArgumentException(fmt::format("There is no folder {}.", order.folder));
  }
  while (order.folder.size() > 1 && order.folder.ends_with('/')) order.folder.pop_back();
  while (order.url.ends_with('/')) order.url.pop_back();
  return order;
}

}  // namespace

int main(int count, char** given) {
  try {
    const std::span arguments = std::span(given, static_cast<size_t>(count)).subspan(1);
    if (arguments.size() == 1 && std::string_view(arguments[0]) == "--help") {
      std::cout << kUsage;
      return 0;
    }
    // Holds only for exactly these three arguments in this order. In any other place "--built-in"
    // reaches ReadOrder, which refuses it.
    const bool isBuiltIn = arguments.size() == 3 && std::string_view(arguments[0]) == "--built-in";
    const Packer::Outcome outcome =
        isBuiltIn ? Packer::PackBuiltIn(arguments[1], arguments[2]) : Packer::Pack(ReadOrder(arguments));
    for (const std::string& warning : outcome.warnings) std::cerr << "warning: " << warning << "\n";
    for (const std::string& mistake : outcome.mistakes) std::cerr << mistake << "\n";
    // Warnings alone don't make the run fail.
    if (!outcome.mistakes.empty()) return 1;
    std::cout << outcome.game << "\n";
    return 0;
  } catch (...) {
    std::cerr << Engine::CurrentError()->Message().View() << "\n";
  }
  return 2;
}
