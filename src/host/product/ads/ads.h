#pragma once

#include "host/product/ads/banner_ad.h"
#include "host/product/ads/insert_ad.h"
#include "host/product/ads/reward_video.h"

namespace Lumora::Nimbra::Product {

/// Gives access to the four kinds of ads that the native shell shows over the app.
///
///     Ads::BannerAD()->Show(ADPosition::BOTTOM_CENTER);
///     if (Ads::RewardVideo()->IsVideoADLoaded("painter")) Offer();
class Ads {
  REFLECT()
 public:
  PROPERTY static const std::shared_ptr<Product::BannerAD>& BannerAD();
  PROPERTY static const std::shared_ptr<Product::RewardVideo>& RewardVideo();
  PROPERTY static const std::shared_ptr<Product::NativeAD>& NativeAD() { return Product::NativeAD::Instance(); }
  PROPERTY static const std::shared_ptr<Product::InsertAD>& InsertAD() { return Product::InsertAD::Instance(); }
};

}  // namespace Lumora::Nimbra::Product
