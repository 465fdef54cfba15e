/*
 * Forwards payments, purchases, item use, level progress and bonuses to the native shell, and
 * shows a line for each under the UMeng filter. The methods only pack their arguments and the
 * text. Report then calls the shell first, so a call that throws leaves no line. Nothing is kept
 * between calls.
 */
#include "host/product/analytics/ugame_analytics.h"

#include "engine/core/numbers.h"
#include "host/product/analytics/analytics.h"
#include "host/product/native/legacy_functions.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Numbers::General;

namespace {

/// Calls the shell, and shows the line.
void Report(const char* method, const Array<Value>& arguments, const Text& echo) {
  LegacyFunctions::CallStatic(method, arguments);
  Analytics::TakeLog(echo, LogFilter::UMeng);
}

}  // namespace

void UGameAnalytics::Pay(float cash, int32_t source, float coin) {
  // The shell takes the coins before the source, the other way round from the parameters here. The
  // shown line keeps the order of the parameters.
  Report(
      "ugPay", {cash, coin, source}, fmt::format("UG支付：{}，源：{}，数额：{}", General(cash), source, General(coin)));
}
void UGameAnalytics::Buy(const Text& item, int32_t amount, float price) {
  Report("ugBuy", {item, amount, price}, fmt::format("UG购买：{}，数量：{}，花费：{}", item, amount, General(price)));
}
void UGameAnalytics::Use(const Text& item, int32_t amount, float price) {
  Report("ugUse", {item, amount, price}, fmt::format("UG使用：{}，数量：{}，花费：{}", item, amount, General(price)));
}

void UGameAnalytics::StartLevel(const Text& level) { Report("ugStartLevel", {level}, "UG开始关卡：" + level); }
void UGameAnalytics::FinishLevel(const Text& level) { Report("ugFinishLevel", {level}, "UG结束关卡：" + level); }
void UGameAnalytics::FailLevel(const Text& level) { Report("ugFailLevel", {level}, "UG闯关失败：" + level); }
void UGameAnalytics::SetUserLevel(int32_t level) {
  Report("ugSetPlayerLevel", {level}, fmt::format("UG设置关卡：{}", level));
}

void UGameAnalytics::Bonus(float coin, int32_t source) {
  Report("ugBonus", {coin, source}, fmt::format("UG奖励金币：{}， 源：{}", General(coin), source));
}
// Shares the shell method "ugBonus" with the overload for coins. Only the arguments tell them
// apart: two for coins, four for an item.
void UGameAnalytics::Bonus(const Text& item, int32_t amount, float price, int32_t source) {
  Report("ugBonus", {item, amount, price, source},
         fmt::format("UG奖励物品：{}，数量：{}，花费：{}， 源：{}", item, amount, General(price), source));
}

}  // namespace Lumora::Nimbra::Product
