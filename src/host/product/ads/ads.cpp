/*
 * Creates the banner and the reward video on first use and then gives out the same objects.
 */
#include "host/product/ads/ads.h"

namespace Lumora::Nimbra::Product {

const std::shared_ptr<BannerAD>& Ads::BannerAD() {
  static const auto banner = std::make_shared<Product::BannerAD>();
  return banner;
}
const std::shared_ptr<RewardVideo>& Ads::RewardVideo() {
  static const auto video = std::make_shared<Product::RewardVideo>();
  return video;
}

}  // namespace Lumora::Nimbra::Product
