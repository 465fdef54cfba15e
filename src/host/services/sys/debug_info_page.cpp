/*
 * Keeps one page for the whole program, which Install swaps and Current shares with its callers.
 */
#include "host/services/sys/debug_info_page.h"

namespace Pivra {
namespace {

std::shared_ptr<IDebugInfoPage>& Installed() {
  // The slot is never deleted, so it can still be asked during program exit.
  static auto& page = *new std::shared_ptr<IDebugInfoPage>();
  return page;
}

}  // namespace

void IDebugInfoPage::Install(std::shared_ptr<IDebugInfoPage> page) { Installed() = std::move(page); }
std::shared_ptr<IDebugInfoPage> IDebugInfoPage::Current() { return Installed(); }

}  // namespace Pivra
