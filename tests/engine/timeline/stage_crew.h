/*
 * Gives the timeline tests tracks, clips, markers and a receiver that write down what happens to
 * them. Tracks and clips make nodes whose behaviour is a Reporter, and a Reporter and a Listener
 * append to the one string behind Heard, so the order of calls across nodes can be compared as
 * text. Whoever compares it has to empty it first, because it outlives a single test.
 */
#pragma once

#include "engine/timeline/director.h"

/// What the tests put on timelines.
namespace Crew {

using namespace Engine;

inline std::string& Heard() {
  // The string is allocated once and not freed, so it can still be written to while other statics
  // are destroyed at exit.
  static auto& heard = *new std::string();
  return heard;
}

/// Notes every call that a behaviour gets.
class Reporter : public ITimelineBehaviour {
  REFLECT()
 public:
  Text name;
  void Note(std::string_view call, const TimelineNodePtr&) const {
    // The space closes an entry, so expected texts end with one too.
    Heard() += std::string(name) + std::string(call) + " ";
  }
  void OnGraphStart(const TimelineNodePtr& node) override { Note(":start", node); }
  void OnGraphStop(const TimelineNodePtr& node) override { Note(":stop", node); }
  void OnNodeCreate(const TimelineNodePtr& node) override { Note(":made", node); }
  void OnNodeDestroy(const TimelineNodePtr& node) override { Note(":gone", node); }
  void OnPlay(const TimelineNodePtr& node, TimelineFrame) override { Note(":play", node); }
  void OnPause(const TimelineNodePtr& node, TimelineFrame) override { Note(":pause", node); }
  void BeforeFrame(const TimelineNodePtr& node, TimelineFrame) override { Note(":before", node); }
  void OnFrame(const TimelineNodePtr& node, TimelineFrame frame, const Ref<Object>& bound) override {
    // Four significant digits keep the text short: 0.5 stays 0.5, and 1 has no decimals. Without a
    // bound object a dash is written.
    Heard() += fmt::format("{}@{:.4g}*{:.4g}({}) ", std::string_view(name), node->Time(), frame.effectiveWeight,
                           bound ? std::string(bound->Name()) : "-");
  }
};

class ReportClip : public TimelineClipAsset {
  REFLECT()
 public:
  Text name;
  bool blends = true;
  TimelineNodePtr MakeNode(const TimelineGraphPtr& graph, Ref<SceneObject>) override {
    const auto reporter = std::make_shared<Reporter>();
    reporter->name = name;
    return graph->MakeNode(reporter);
  }
  // Without blending, overlapping clips each keep their full weight.
  PROPERTY Capabilities ClipCapabilities() const override {
    return blends ? Capabilities::Blending : Capabilities::None;
  }
};

class ReportTrack : public TimelineTrack {
  REFLECT()
 public:
  bool mixesLayers = false;
  PROPERTY const TypeInfo* BindingType() const override { return &TypeOf<Transform>(); }
  PROPERTY const TypeInfo* ClipType() const override { return &TypeOf<ReportClip>(); }
  TimelineNodePtr CreateLayerMixer(const TimelineGraphPtr& graph, Ref<SceneObject>, int32_t inputCount) override {
    // Null means that the track wants no layer mixer; otherwise its node reports under the track's
    // name with "-layers" behind it.
    return mixesLayers ? Make(graph, "-layers", inputCount) : nullptr;
  }
  TimelineNodePtr MakeMixer(const TimelineGraphPtr& graph, Ref<SceneObject>, int32_t inputCount) override {
    return Make(graph, "", inputCount);
  }

 private:
  TimelineNodePtr Make(const TimelineGraphPtr& graph, const std::string& part, int32_t inputCount) const {
    const auto reporter = std::make_shared<Reporter>();
    reporter->name = std::string(name) + part;
    return graph->MakeNode(reporter, inputCount);
  }
};

class Bell : public TimelineMarker {
  REFLECT()
 public:
  Text name;
  Options options = Options::None;
  PROPERTY Text Id() const override { return name; }
  PROPERTY Options NotificationOptions() const override { return options; }
};

class Listener : public Component, public ITimelineReceiver {
  REFLECT()
 public:
  HIDDEN std::function<void(const TimelineNodePtr&)> then;
  void OnNotify(const TimelineNodePtr& origin, const TimelineMarkerPtr& notification, const Ref<Object>&) override {
    Heard() += std::string(notification->Id()) + "! ";
    // The bell is noted before the callback runs, so it is in the text even if the callback stops
    // or destroys the director.
    if (then) then(origin);
  }
};

}  // namespace Crew
