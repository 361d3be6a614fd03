// The "Custom Projector": one projector of the scene, or a stack of them.
#pragma once

#include "host/plugin.h"
#include "projector/state/projector_state.h"

namespace halvo {

// Gives the host the factory for ProjectorGenerator; the result is the host's own answer to the
// registration.
bool RegisterProjectorGenerator();

// Plugin and state are one object, so a Projector made from *this lets the page, handle and rig
// code change the same placement, rig and drag. That state lives as long as the plugin instance,
// and what should outlast it has to go through Write or the object's container.
class ProjectorGenerator final : public host::GeneratorPlugin, public ProjectorState {
 public:
  bool Init(host::Node& node, bool is_copy) override;
  bool Write(host::SequentialFile& file) const override;
  bool Read(host::SequentialFile& file, int level) override;
  // Copies the placement, the rig and what is followed, but not a drag in progress.
  bool CopyTo(host::NodePlugin& target) const override;

  bool OnMessage(host::Node& node, int32_t message, const host::MessageData& data) override;
  bool GetParameter(host::Node& node, const host::ParameterId& id, host::Value& value) override;
  bool SetParameter(host::Node& node, const host::ParameterId& id, const host::Value& value) override;
  bool IsParameterEnabled(host::Node& node, const host::ParameterId& id) override;
  void Describe(host::Node& node, host::Description& description) override;

  host::BuildResult Build(host::Object& object, const host::BuildHelp* help) override;
  void AddToExecution(host::Object& object, host::ExecutionList& list) override;
  void Execute(host::Object& object, host::Document& document, const host::StopTest* stop, int priority,
               int flags) override;
  // Compares the object's place with that of the last build and asks for a new one by marking the
  // object.
  void CheckMoved(host::Object& object, host::Document& document) override;
  host::DrawResult Draw(host::Object& object, host::DrawPass pass, host::View& view,
                        const host::DrawContext& context) override;

  int HandleCount(host::Object& object) override;
  void GetHandle(host::Object& object, int id, host::Handle& handle) override;
  void SetHandle(host::Object& object, int id, const host::Vector& position,
                 const host::Handle& handle) override;
  int DetectHandle(host::Object& object, host::View& view, int x, int y, int qualifiers) override;
  bool MoveHandle(host::Object& object, host::Object* undo, const host::Vector& mouse, int id, int qualifiers,
                  host::View& view) override;
};

}  // namespace halvo
