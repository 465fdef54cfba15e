#include "host/base/files/path_util.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Lumora::Corla;

TEST(PathUtil, JoinsParts) {
  EXPECT_EQ(PathUtil::Combine("a/", "b"), "a/b");
  EXPECT_EQ(PathUtil::Combine("a", "/b"), "/b");
  EXPECT_EQ(PathUtil::Combine("", "b"), "b");
  EXPECT_EQ(PathUtil::Build("a\\b", {"c", "d"}), "a/b/c/d");
  EXPECT_EQ(PathUtil::Build("a\\b", Array<Text>(size_t{0})), "a\\b");
  EXPECT_THROW(PathUtil::Combine("a", nullptr), ArgumentNullException);
  EXPECT_THROW(PathUtil::Combine("a", std::string("b\0c", 3)), ArgumentException);
}
