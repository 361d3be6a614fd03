// A generator that writes down what the host asks of it.
#pragma once

#include <string>
#include <vector>

#include "headless/program.h"
#include "host/registration.h"
#include "host/sequential_file.h"

namespace host {

class ProbeGenerator : public GeneratorPlugin {
 public:
  static constexpr int32_t kType = 999001;
  static constexpr int32_t kSize = 1000;

  bool Init(Node& node, bool is_copy) override {
    // A copy gets its data from the original, and setting the size here would overwrite that.
    if (!is_copy) node.Data().Set(kSize, 10.0);
    return true;
  }
  bool Write(SequentialFile& file) const override {
    file.Write(held_point);
    return true;
  }
  bool Read(SequentialFile& file, int level) override {
    // Data of level 0 holds no point, so nothing is read and held_point stays as it is. The probe
    // is registered with level 1, and Write stores exactly this one vector.
    if (level > 0) held_point = file.Read<Vector>();
    return true;
  }
  bool CopyTo(NodePlugin& target) const override {
    // The cast relies on the target being a probe too. The counters and records aren't copied, so
    // a copy starts its own.
    static_cast<ProbeGenerator&>(target).held_point = held_point;
    return true;
  }
  bool OnMessage(Node& node, int32_t message, const MessageData& data) override {
    messages.push_back(message);
    last_parameter = data.parameter;
    return GeneratorPlugin::OnMessage(node, message, data);
  }
  BuildResult Build(Object& object, const BuildHelp* help) override {
    // Leaving before the count makes builds the number of real rebuilds, not of calls.
    if (!object.NeedsRebuild(help)) return BuildResult::KeepCache();
    ++builds;
    auto root = NewObject(type::kNull);
    // The first child of an existing cache is the camera, because each build puts one there.
    if (object.Cache()) {
      // The camera moves on into the new cache, so that views keep it.
      root->InsertFirst(object.Cache()->FirstChild()->Remove());
    } else {
      root->InsertFirst(NewObject(type::kCamera));
    }
    return root;
  }
  void AddToExecution(Object& object, ExecutionList& list) override {
    // Added with the higher number first, so executed shows whether the host sorts by priority or
    // keeps this order.
    for (int priority : {5001, 1000}) list.Add(object, priority);
  }
  void Execute(Object& object, Document&, const StopTest*, int priority, int) override {
    // The suffix tells whether the object already had a cache when this priority ran, as in "1000
    // unbuilt".
    executed.push_back(std::to_string(priority) + (object.Cache() ? " built" : " unbuilt"));
  }

  Vector held_point;
  int builds = 0;
  int32_t last_parameter = 0;
  std::vector<int32_t> messages;
  std::vector<std::string> executed;
};

// Registers it for as long as it lives.
class ProbeRegistered {
 public:
  ProbeRegistered() {
    RegisterGenerator({.id = ProbeGenerator::kType,
                       .name = "Probe",
                       .flags = plugin_flag::kGenerator | plugin_flag::kExecutes,
                       .level = 1},
                      std::make_unique<ProbeGenerator>);
  }
  // This isn't limited to the probe: other plugins registered meanwhile are forgotten as well.
  ~ProbeRegistered() { ForgetRegistrations(); }
};

// The object must be a probe, as the result of PluginAs is dereferenced without a test.
inline ProbeGenerator& ProbeOf(const Object* object) {
  return *object->PluginAs<ProbeGenerator>();
}

}  // namespace host
