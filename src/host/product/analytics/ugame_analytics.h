/*
 * Declares the calls for payments, purchases, item use, levels and bonuses, with enums for the
 * source of a payment or a bonus. The enum overloads cast to int32_t and forward to the integer
 * ones, so both routes report the same number.
 */
#pragma once

#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace Lumora::Nimbra::Product {

/// Reports what players pay, buy, use and reach to the game statistics of the Umeng service.
class UGameAnalytics {
  REFLECT()
 public:
  enum class UGamePaySource {
    // Counting starts at 1, so 支付宝 is 2 and Source20 is 20. The numbers go to the shell as they
    // are, and inserting or moving a name changes what is reported.
    AppStore = 1,
    支付宝,
    网银,
    财付通,
    移动,
    联通,
    电信,
    Paypal,
    Source9,
    Source10,
    Source11,
    Source12,
    Source13,
    Source14,
    Source15,
    Source16,
    Source17,
    Source18,
    Source19,
    Source20
  };
  enum class UGameBonusSource {
    玩家赠送 = 1,
    Source2,
    Source3,
    Source4,
    Source5,
    Source6,
    Source7,
    Source8,
    Source9,
    Source10
  };

  void Pay(float cash, int32_t source, float coin);
  // The cast is needed because a scoped enum doesn't turn into an integer by itself.
  void Pay(float cash, UGamePaySource source, float coin) { Pay(cash, static_cast<int32_t>(source), coin); }
  void Buy(const Engine::Text& item, int32_t amount, float price);
  void Use(const Engine::Text& item, int32_t amount, float price);
  void StartLevel(const Engine::Text& level);
  void FinishLevel(const Engine::Text& level);
  void FailLevel(const Engine::Text& level);
  void SetUserLevel(int32_t level);
  void Bonus(float coin, int32_t source);
  void Bonus(float coin, UGameBonusSource source) { Bonus(coin, static_cast<int32_t>(source)); }
  void Bonus(const Engine::Text& item, int32_t amount, float price, int32_t source);
  void Bonus(const Engine::Text& item, int32_t amount, float price, UGameBonusSource source) {
    Bonus(item, amount, price, static_cast<int32_t>(source));
  }
};

}  // namespace Lumora::Nimbra::Product
