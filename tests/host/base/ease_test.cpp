/*
 * Compares the easing functions with precomputed values, then checks exact points and ranges other
 * than 0 to 1. Evaluate takes start, end and progress, and returns start + (end - start) * eased
 * progress. The table test reaches the eases through the reflected fields of Ease, so it also
 * fixes their order.
 */
#include "host/base/easing/ease.h"

#include <cmath>

#include <gtest/gtest.h>

#include "engine/core/type_of.h"

using namespace Engine;
using namespace Lumora::Corla;

TEST(Ease, FollowsItsFormula) {
  // Computed in double precision from the equations, at 0.2, 0.5 and 0.8.
  struct Case {
    const char* name;
    float at02, at05, at08;
  };
  // For example, InQuad at 0.2 is 0.2² = 0.04 and InOutQuad 2 * 0.2² = 0.08. Back and Elastic
  // leave the range from 0 to 1 on the way, so negative values are right.
  const Case cases[] = {
      {"Linear", 0.2f, 0.5f, 0.8f},
      {"InSine", 0.04894348f, 0.2928932f, 0.690983f},
      {"OutSine", 0.309017f, 0.7071068f, 0.9510565f},
      {"InOutSine", 0.0954915f, 0.5f, 0.9045085f},
      {"InQuad", 0.04f, 0.25f, 0.64f},
      {"OutQuad", 0.36f, 0.75f, 0.96f},
      {"InOutQuad", 0.08f, 0.5f, 0.92f},
      {"InCubic", 0.008f, 0.125f, 0.512f},
      {"OutCubic", 0.488f, 0.875f, 0.992f},
      {"InOutCubic", 0.032f, 0.5f, 0.968f},
      {"InQuart", 0.0016f, 0.0625f, 0.4096f},
      {"OutQuart", 0.5904f, 0.9375f, 0.9984f},
      {"InOutQuart", 0.0128f, 0.5f, 0.9872f},
      {"InQuint", 0.00032f, 0.03125f, 0.32768f},
      {"OutQuint", 0.67232f, 0.96875f, 0.99968f},
      {"InOutQuint", 0.00512f, 0.5f, 0.99488f},
      {"InExpo", 0.00390625f, 0.03125f, 0.25f},
      {"OutExpo", 0.75f, 0.96875f, 0.9960938f},
      {"InOutExpo", 0.0078125f, 0.5f, 0.9921875f},
      {"InCirc", 0.0202041f, 0.1339746f, 0.4f},
      {"OutCirc", 0.6f, 0.8660254f, 0.9797959f},
      {"InOutCirc", 0.04174243f, 0.5f, 0.9582576f},
      {"InBack", -0.04645056f, -0.0876975f, 0.2941978f},
      {"OutBack", 0.7058022f, 1.087697f, 1.046451f},
      {"InOutBack", -0.09255566f, 0.5f, 1.092556f},
      {"InElastic", -0.001953125f, -0.015625f, -0.125f},
      {"OutElastic", 1.125f, 1.015625f, 1.001953f},
      {"InOutElastic", -0.00390625f, 0.5f, 1.003906f},
      {"InBounce", 0.06f, 0.234375f, 0.6975f},
      {"OutBounce", 0.3025f, 0.765625f, 0.94f},
      {"InOutBounce", 0.11375f, 0.5f, 0.88625f},
  };
  // The table's order gives the eases their numbers.
  auto fields = TypeOf<Ease>().fields;
  // More fields may follow the 31 of the table, but with fewer the loop would read past the end.
  ASSERT_GE(fields.size(), std::size(cases));
  for (size_t i = 0; i < std::size(cases); ++i) {
    const Case& expected = cases[i];
    SCOPED_TRACE(expected.name);
    EXPECT_EQ(fields[i].name, expected.name);
    auto ease = fields[i].Get({}).As<IEaseEvaluatorPtr>();
    EXPECT_NEAR(ease->Evaluate(0, 1, 0), 0, 1e-6);
    EXPECT_NEAR(ease->Evaluate(0, 1, 1), 1, 1e-6);
    // The eases return single precision, hence a tolerance.
    EXPECT_NEAR(ease->Evaluate(0, 1, 0.2f), expected.at02, 2e-6);
    EXPECT_NEAR(ease->Evaluate(0, 1, 0.5f), expected.at05, 2e-6);
    EXPECT_NEAR(ease->Evaluate(0, 1, 0.8f), expected.at08, 2e-6);
  }
}

TEST(Ease, IsExactWhereTheFormulaIsNot) {
  // The formula 2^(10t - 10) gives about 0.001 at 0, so this end needs a case of its own; OutExpo
  // has the same at 1.
  EXPECT_EQ(Ease::InExpo->Evaluate(0, 1, 0), 0);
  EXPECT_EQ(Ease::OutExpo->Evaluate(0, 1, 1), 1);
  EXPECT_EQ(Ease::InOutQuad->Evaluate(0, 1, 0.5f), 0.5f);
  // Progress isn't clamped: the formula takes the root of 1 - 1.5² = -1.25.
  EXPECT_TRUE(std::isnan(Ease::InCirc->Evaluate(0, 1, 1.5f)));
  EXPECT_EQ(Ease::c2, 2.5949094f);
  EXPECT_EQ(Ease::c4, 2.0943952f);
  EXPECT_EQ(Ease::c5, 1.3962635f);
}

TEST(Ease, GoesFromOneValueToAnother) {
  EXPECT_EQ(Ease::Linear->Evaluate(10, 20, 0.5f), 15);
  // 10 + 10 * 0.5² = 12.5.
  EXPECT_EQ(Ease::InQuad->Evaluate(10, 20, 0.5f), 12.5f);
  // Linear goes on past the end: 10 + 10 * 2.
  EXPECT_EQ(Ease::Linear->Evaluate(10, 20, 2), 30);

  auto curve = Ease::AnimationCurve(AnimationCurve({{0, 0, 0, 0}, {1, 1, 0, 0}}));
  // 3 * 0.0625 - 2 * 0.015625 = 0.15625, and 10 + 10 * 0.15625 = 11.5625.
  EXPECT_FLOAT_EQ(curve->Evaluate(10, 20, 0.25f), 11.5625f);  // 3t² - 2t³
  // Behind its last key the curve stays at 1, so the result stays at the end value.
  EXPECT_EQ(curve->Evaluate(10, 20, 7), 20);
}
