/*
 * Drives buttons and text fields through simulated fingers and keys, and checks the tints, label
 * texts and end-of-edit events that result. Input is handed to Hands, then a frame is stepped so
 * that the controls can react before an expectation reads them. The objects stand under the
 * fixture's canvas, which one test swaps for a copy midway. Several tests collect what they see in
 * one string, so that a wrong order or a repeated event fails as well as a wrong value.
 */
#include "engine/ui/controls.h"

#include "engine/ui/ui_fixture.h"

namespace Engine {
namespace {

constexpr Color kWhite{1, 1, 1, 1};

class Controls : public Ui {
 protected:
  static void Step() { Frame::Step(0.02f); }
  static void Type(Text text) {
    Hands::Type(std::move(text));
    Step();
  }
  // Press and release fall within one frame, so a key counts even if it is up again by the time
  // the frame runs.
  static void Strike(Key key) {
    Hands::Press(key);
    Hands::Release(key);
    Step();
  }
  // Builds a box with the field on it and a label as its child, as large as the box. The label
  // starts without children, which lets a test count the caret as its one child.
  Ref<InputField> AddField(const Rect& place) {
    const Ref<SceneObject> box = Add(place)->Owner();
    const Ref<InputField> field = box->AddComponent<InputField>();
    field->label = Add<Label>({0, 0, place.width, place.height}, box);
    return field;
  }
};

TEST_F(Controls, ShowWhetherAClickWouldFollow) {
  const Ref<Image> box = Add({0, 0, 20, 20});
  const Ref<Button> button = box->Owner()->AddComponent<Button>();
  Add<Label>({0, 0, 20, 20}, box->Owner());
  // Any tint other than pressed or plain white gives '?', so a half-way or wrong colour can't pass
  // for either state.
  const auto seen = [&] {
    Step();
    return box->Tint() == button->pressedColor ? '#' : box->Tint() == kWhite ? '.' : '?';
  };
  std::string all;
  Hands::Touch(0, {10, 10});
  Hands::Touch(1, {15, 10});
  all += seen();
  // Finger 0 slides off, but finger 1 still holds the button, so it stays pressed until that one
  // lifts.
  Hands::Move(0, {80, 10});
  all += seen();
  Hands::Lift(1);
  all += seen();
  // Finger 0 began on the button and is still down, so coming back presses it again.
  Hands::Move(0, {12, 10});
  all += seen();
  Hands::Lift(0);
  all += seen();
  // A touch that begins outside and slides in doesn't press: the last mark is '.', though the
  // finger ends at the same spot as the first touch.
  Hands::Touch(0, {80, 10});
  Step();
  Hands::Move(0, {10, 10});
  all += seen();
  EXPECT_EQ(all, "##.#..");
}

TEST_F(Controls, ShowChangesOfAllThatTheyDependOn) {
  const Ref<Image> box = Add({0, 0, 20, 20}), other = Add({30, 0, 20, 20});
  const Ref<Button> button = box->Owner()->AddComponent<Button>();
  const auto group = canvas->Owner()->AddComponent<OpacityGroup>();
  group->interactable = false;
  Step();
  EXPECT_EQ(box->Tint(), button->disabledColor);
  button->disabledColor = {1, 0, 0, 1};
  Step();
  EXPECT_EQ(box->Tint(), button->disabledColor);
  // With a new target the old graphic must get its white back, or it would stay red with nothing
  // left to reset it.
  button->targetGraphic = other;
  Step();
  EXPECT_EQ(box->Tint(), kWhite);
  EXPECT_EQ(other->Tint(), button->disabledColor);
  group->interactable = true;
  Step();
  EXPECT_EQ(other->Tint(), kWhite);
}

// Limits and Backspace count letters as a reader sees them, not code points. With limit 4, "小兔"
// has room for two of the three typed letters. An accent typed after "a" joins it, so "b" still
// fits within 2. Limit 0 means no limit, and Backspace then takes the whole last flag, which is
// two code points.
TEST_F(Controls, FieldsTakeWholeLetters) {
  struct Case {
    Text before, typed;
    int32_t limit;
    Text after, shorter;
  };
  const Case cases[] = {
      {"小兔", "子乖乖", 4, "小兔子乖", "小兔子"},
      {"long", "er", 2, "long", "lon"},  // code may set more than a child can type
      {"", "a\u0301", 1, "a\u0301", ""},
      {"a", "\u0301b", 2, "a\u0301b", "a\u0301"},
      {"x", "👨‍👩‍👧👍🏽🇨🇳🇫🇷", 0, "x👨‍👩‍👧👍🏽🇨🇳🇫🇷",
       "x👨‍👩‍👧👍🏽🇨🇳"}};
  const Ref<InputField> field = AddField({0, 0, 50, 20});
  EventSystem::Current()->Select(field->Owner());
  for (const auto& [before, typed, limit, after, shorter] : cases) {
    field->SetText(before);
    field->characterLimit = limit;
    Type(typed);
    EXPECT_EQ(field->GetText(), after);
    Strike(Key::Backspace);
    EXPECT_EQ(field->GetText(), shorter);
  }
  field->SetText("abcd");
  for (int repeat = 0; repeat < 3; ++repeat) {
    Hands::Press(Key::Backspace);  // as the system repeats a key that is held
    Step();
  }
  EXPECT_EQ(field->GetText(), "a");
}

TEST_F(Controls, FieldsShowTheTextThatTheyBeginWith) {
  const Ref<InputField> field = AddField({0, 0, 50, 20});
  // While the field has no label, SetText has nowhere to show its text, so what appears later must
  // come from activation.
  const Ref<Label> label = std::exchange(field->label, nullptr);
  label->SetText("Your name");
  const auto seen = [&](Text text) {
    field->SetText(std::move(text));
    field->Owner()->SetActive(false);
    field->label = label;
    field->Owner()->SetActive(true);
    return std::exchange(field->label, nullptr)->GetText();
  };
  // The empty text goes first, while the label still holds the hint; the second call overwrites
  // it.
  EXPECT_EQ(seen(""), "Your name");
  EXPECT_EQ(seen("Anna"), "Anna");
}

TEST_F(Controls, FieldsHideTheirHintWhileSomebodyTypes) {
  const Ref<InputField> field = AddField({0, 0, 50, 20});
  field->label->SetText("Your name");
  const auto shownAfter = [&](Vector2 tap) {
    Tap(tap);
    return field->label->GetText();
  };
  EXPECT_EQ(shownAfter({10, 10}), "") << "the caret stands at the beginning";
  EXPECT_EQ(shownAfter({90, 50}), "Your name");
  field->SetText("A");
  EXPECT_EQ(shownAfter({10, 10}), "A");
  // The field is still being edited, so emptying it brings no hint back; that waits for the tap
  // outside.
  Strike(Key::Backspace);
  EXPECT_EQ(field->label->GetText(), "");
  EXPECT_EQ(shownAfter({90, 50}), "Your name");
}

TEST_F(Controls, FieldsAreEditedFromATapUntilTheyAreLeft) {
  const Ref<InputField> field = AddField({0, 0, 50, 20});
  std::string heard;
  field->onEndEdit->AddListener([&](const Value& text) { heard += text.As<Text>().String() + ";"; });
  // Ways to end an edit, each of which must report the text once, remove the caret and make the
  // field deaf to the "c" typed afterwards.
  const std::function<void()> leave[] = {
      [] { Strike(Key::Return); },
      [] { Tap({90, 50}); },
      [&] { field->SetInteractable(false); },
      [&] { field->Owner()->SetActive(false); },
      [] { Frame::Pause(true); },
      [] { Frame::Quit(); }};
  for (const auto& each : leave) {
    field->SetText("");
    Tap({10, 10});
    Type("A");
    Tap({10, 10});
    Type("b");
    EXPECT_EQ(heard, "") << "a further tap doesn't leave it";
    EXPECT_EQ(field->label->Owner()->ChildCount(), 1) << "a caret";
    each();
    Step();
    Type("c");
    // Taking the string out empties it for the next round; a second report would read "Ab;Ab;".
    EXPECT_EQ(std::exchange(heard, ""), "Ab;");
    EXPECT_EQ(field->GetText(), "Ab");
    EXPECT_EQ(field->label->Owner()->ChildCount(), 0);
    // Undoes the rounds that switch the field off, so that the next tap can select it again.
    field->Owner()->SetActive(true);
    field->SetInteractable(true);
  }
}

TEST_F(Controls, WhatIsTypedOutlivesTheFieldAndItsScene) {
  // Copied before a field is added, so each canvas gets just its own.
  const Ref<SceneObject> other = canvas->Owner()->Copy();
  const std::pair<Ref<SceneObject>, std::function<void()>> ends[] = {
      {canvas->Owner(), [&] { Destroy(canvas->Owner()); }}, {other, [&] { Scene::Unload(other->GetScene()); }}};
  std::string heard;
  for (const auto& [place, end] : ends) {
    canvas = place->GetComponent<Canvas>();
    const Ref<InputField> field = AddField({0, 0, 50, 20});
    // The Ref doesn't keep the field alive and tests false once it is gone. The text therefore
    // arrives after the field's end when its canvas is destroyed, but while the field still exists
    // when the scene is unloaded.
    field->onEndEdit->AddListener([&heard, field](const Value& text) {
      heard += text.As<Text>().String() + (field ? " with all around it;" : ";");
    });
    Tap({10, 10});
    Type("Anna");
    end();
    Step();
  }
  EXPECT_EQ(heard, "Anna;Anna with all around it;");
}

TEST_F(Controls, AFieldShowsTheEndOfWhatIsTyped) {
  const Ref<InputField> field = AddField({0, 0, 100, 20});
  Tap({10, 10});
  Type("The cat sat on the mat and sang");
  EXPECT_TRUE(field->label->GetText().View().ends_with(" sang"));
  EXPECT_LE(field->label->PreferredWidth(), 100);
  // The lower bound keeps the field from cutting more off the front than the width of 100 demands.
  EXPECT_GT(field->label->PreferredWidth(), 80);
  Strike(Key::Return);
  EXPECT_EQ(field->label->GetText(), "The cat sat on the mat and sang");
}

TEST_F(Controls, ACaretStandsWhereTheNextLetterWill) {
  const Ref<InputField> field = AddField({0, 0, 100, 80});
  // Must come before Measure, since the expected width and line height are those of size 20.
  field->label->SetFontSize(20);
  EventSystem::Current()->Select(field->Owner());
  const auto caretAfter = [&](Text text) {
    field->SetText(std::move(text));
    Step();
    const Rect place = field->label->EndOfText();
    // The top of the caret, with y growing upwards: an empty field 80 high gives 80, and the third
    // wrapped line starts two line heights lower.
    return Vector2{place.x, place.y + place.height};
  };
  const float word = field->label->Measure("hello").x, line = field->label->Measure("hello").y;
  EXPECT_EQ(caretAfter(""), (Vector2{0, 80}));
  EXPECT_NEAR(caretAfter("hello").x, word, 0.1f);
  // A trailing space must move the caret too, though it draws nothing.
  EXPECT_GT(caretAfter("hello ").x, word + 2);
  EXPECT_NEAR(caretAfter("hello hello hello").y, 80 - 2 * line, 0.1f);
  EXPECT_EQ(caretAfter("مرحبا").x, 0) << "Arabic goes on to the left";
  field->label->SetAlignment(TextAnchor::LowerRight);
  EXPECT_EQ(caretAfter("hello"), (Vector2{100, line}));
}

}  // namespace
}  // namespace Engine
