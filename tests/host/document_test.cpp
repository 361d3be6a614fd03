/*
 * Checks the document and its objects: when generators rebuild, how changes are counted, what undo
 * brings back and where links lead after copying. The fixture provides an empty document and a
 * registered probe, a generator that counts its builds and logs its calls. Tests change objects,
 * call Evaluate or Undo, and then look at the probe or the data. The tests without the fixture
 * cover open documents, events and registration, and clean up after themselves where they register
 * types.
 */
#include "host/document.h"
#include "headless/program.h"
#include "headless/refusals.h"

#include <gmock/gmock.h>

#include "host/application.h"
#include "host/main_loop.h"
#include "host/viewport.h"
#include "probe_generator.h"

namespace host {
namespace {

using testing::Contains;
using testing::ElementsAre;

class DocumentTest : public testing::Test {
 protected:
  Object* AddProbe() { return document_.InsertObject(NewObject(ProbeGenerator::kType)); }

  // Declared before the document, so it is destroyed after it: the type stays registered as long
  // as probes exist.
  ProbeRegistered registered_;
  Document document_;
};

TEST_F(DocumentTest, AGeneratorRebuildsOnlyWhenItMust) {
  Object* probe = AddProbe();
  // A reference to the live counter, so the checks below see later builds.
  const int& builds = ProbeOf(probe).builds;
  document_.Evaluate();
  document_.Evaluate();
  EXPECT_EQ(builds, 1);

  // Writing to the container directly marks nothing as changed, unlike SetParameter below.
  probe->Data().Set(ProbeGenerator::kSize, 20.0);
  probe->InsertLast(NewObject(type::kNull))->MarkChanged(change::kData);
  document_.Evaluate();
  EXPECT_EQ(builds, 1) << "container writes and children are none of its business";

  probe->SetParameter(ProbeGenerator::kSize, 30.0);
  document_.Evaluate();
  EXPECT_EQ(builds, 2);

  const BuildHelp render{.flags = BuildHelp::kInternalRender};
  // Building for a render is another purpose, so the cache made for the editor doesn't do. The
  // second call has the same flags and reuses the result.
  document_.Evaluate(true, true, &render);
  document_.Evaluate(true, true, &render);
  EXPECT_EQ(builds, 3);

  probe->SetEnabled(false);
  document_.Evaluate();
  EXPECT_FALSE(probe->Cache());
}

TEST_F(DocumentTest, CachedObjectsStandWhereTheirGeneratorDoes) {
  Object* parent = document_.InsertObject(NewObject(type::kNull));
  Object* probe = document_.InsertObject(NewObject(ProbeGenerator::kType), parent);
  parent->SetPosition({0, 100, 0});
  probe->SetPosition({5, 0, 0});
  document_.Evaluate();
  Object* camera = probe->Cache()->FirstChild();
  // (0, 100, 0) of the parent plus (5, 0, 0) of the probe. The cache has no parent, so the place
  // must come from the generator.
  EXPECT_EQ(camera->Global().off, Vector(5, 100, 0));
  EXPECT_EQ(probe->Cache()->Parent(), nullptr);
  EXPECT_EQ(camera->GetDocument(), &document_);

  // A view that looks through it keeps it over a rebuild.
  document_.ActiveView().SetSceneCamera(camera);
  probe->MarkChanged(change::kData);
  document_.Evaluate();
  EXPECT_EQ(ProbeOf(probe).builds, 2);
  EXPECT_EQ(document_.ActiveView().SceneCamera(), camera);
}

TEST_F(DocumentTest, ExecutesAroundTheBuild) {
  Object* probe = AddProbe();
  document_.Evaluate();
  // The build falls between the two priorities: 1000 runs before it and 5001 after it.
  EXPECT_THAT(ProbeOf(probe).executed, ElementsAre("1000 unbuilt", "5001 built"));
  EXPECT_THAT(ProbeOf(probe).messages, ElementsAre(message::kDocumentEvent)) << "told of its insertion, once";
}

TEST_F(DocumentTest, AUserEditIsTold) {
  Object* probe = AddProbe();
  const uint32_t count = probe->ChangeCount(change::kData);
  probe->SetParameter(ProbeGenerator::kSize, 1.0);
  EXPECT_TRUE(ProbeOf(probe).messages.empty());
  probe->EditParameter(ProbeGenerator::kSize, 2.0);
  EXPECT_THAT(ProbeOf(probe).messages, ElementsAre(message::kParameterEdited));
  EXPECT_EQ(ProbeOf(probe).last_parameter, ProbeGenerator::kSize);
  // Both calls count as a change, but only EditParameter sends a message.
  EXPECT_EQ(probe->ChangeCount(change::kData), count + 2);
}

TEST_F(DocumentTest, CountsChangesByKind) {
  Object* parent = document_.InsertObject(NewObject(type::kNull));
  Object* child = parent->InsertLast(NewObject(type::kNull));
  const auto counts = [&] {
    using namespace hierarchy_change;
    return std::vector<uint32_t>{
        document_.HierarchyChangeCount(kObject), document_.HierarchyChangeCount(kObjectMatrix),
        document_.HierarchyChangeCount(kHierarchy), document_.HierarchyChangeCount(kMaterial)};
  };
  const auto before = counts();
  child->MarkChanged(change::kData);
  child->SetPosition({1, 0, 0});
  child->SetPosition({1, 0, 0});  // nothing new
  document_.InsertMaterial(NewMaterial())->Update();
  // MarkChanged counts as an object change and the first move as a matrix change; repeating the
  // same position adds nothing. Inserting and updating the material adds two.
  EXPECT_THAT(counts(), ElementsAre(before[0] + 1, before[1] + 1, before[2], before[3] + 2));
  // Asks for all kinds at once: changes of a child are not counted on its parent.
  EXPECT_EQ(parent->ChangeCount(~0u), 0u);
}

TEST_F(DocumentTest, UndoRestoresAWholeObject) {
  Object* probe = AddProbe();
  probe->SetName("before");
  probe->SetPosition({1, 2, 3});
  ProbeOf(probe).held_point = {7, 8, 9};
  Tag* kept = probe->MakeTag(type::kPhongTag);
  kept->Data().Set(1002, 0.5);
  probe->MakeTag(type::kDisplayTag);

  document_.StartUndo();  // by the host, for a drag
  // Has to come before the changes, since it records the state to go back to. A new object is the
  // opposite case and is added after its insertion.
  document_.AddUndo(UndoType::kWholeObject, *probe);
  Object* copy = document_.InsertObject(CopyOf(*probe), nullptr, probe);
  document_.AddUndo(UndoType::kNewObject, *copy);
  probe->SetName("after");
  probe->SetPosition({0, 0, 0});
  probe->Data().Remove(ProbeGenerator::kSize);
  ProbeOf(probe).held_point = {};
  kept->Data().Clear();
  probe->RemoveTag(probe->FindTag(type::kDisplayTag));
  document_.EndUndo();

  EXPECT_TRUE(document_.Undo());
  EXPECT_EQ(probe->Name(), "before");
  EXPECT_EQ(probe->Position(), Vector(1, 2, 3));
  EXPECT_EQ(probe->Data().GetReal(ProbeGenerator::kSize), 10);
  EXPECT_EQ(ProbeOf(probe).held_point, Vector(7, 8, 9));
  // The tag is restored in place and not replaced, so pointers to it stay valid.
  EXPECT_EQ(probe->FindTag(type::kPhongTag), kept);
  EXPECT_EQ(kept->Data().GetReal(1002), 0.5);
  EXPECT_TRUE(probe->FindTag(type::kDisplayTag));
  EXPECT_EQ(probe->Next(), nullptr) << "the copy is gone";
  // Everything between StartUndo and EndUndo was a single step.
  EXPECT_FALSE(document_.Undo());
  RunPending();
}

TEST_F(DocumentTest, AStepWithoutAChangeIsStillAStep) {
  Object* probe = AddProbe();
  // Outside StartUndo and EndUndo this makes a step of its own.
  document_.AddUndo(UndoType::kParameters, *probe);
  probe->Data().Set(ProbeGenerator::kSize, 5.0);
  document_.StartUndo();
  document_.AddUndo(UndoType::kWholeObject, *probe);
  document_.EndUndo();
  // Takes back the step in which nothing changed, so the size is still 5. The second Undo brings
  // back 10.
  EXPECT_TRUE(document_.Undo());
  EXPECT_EQ(probe->Data().GetReal(ProbeGenerator::kSize), 5);
  EXPECT_TRUE(document_.Undo());
  EXPECT_EQ(probe->Data().GetReal(ProbeGenerator::kSize), 10);
}

TEST_F(DocumentTest, UndoSurvivesNodesThatWereDeletedSince) {
  Material* material = document_.InsertMaterial(NewMaterial());
  document_.AddUndo(UndoType::kWholeObject, *material);
  document_.RemoveMaterial(material);
  // The recorded node no longer exists; Undo must notice that and not write to it.
  EXPECT_TRUE(document_.Undo());
}

TEST_F(DocumentTest, WhatUndoTakesAwayLivesUntilTheMainLoopRuns) {
  Object* probe = AddProbe();
  document_.AddUndo(UndoType::kWholeObject, *probe);
  const Tag* tag = probe->MakeTag(type::kPhongTag);
  document_.Undo();
  EXPECT_FALSE(probe->FirstTag());
  // Undo has detached the tag but not yet freed it, so callers that still hold the pointer can
  // finish. It is not valid after RunPending.
  EXPECT_EQ(tag->Type(), type::kPhongTag);
  RunPending();
}

TEST_F(DocumentTest, UndoOfAMaterialCountsAsAChangeOfItsShaders) {
  Material* material = document_.InsertMaterial(NewMaterial());
  Shader* shader = material->InsertShader(NewShader(type::kColourShader));
  document_.AddUndo(UndoType::kWholeObject, *material);
  shader->SetParameter(param::kShaderBrightness, 0.5);
  const uint32_t count = shader->ChangeCount(change::kData);
  document_.Undo();
  EXPECT_FALSE(shader->Data().Has(param::kShaderBrightness));
  // The data goes back, but the counter must go up: whoever compares counts would otherwise miss
  // the change.
  EXPECT_GT(shader->ChangeCount(change::kData), count);
}

TEST_F(DocumentTest, CopiesLinkToEachOtherAndElseToTheOriginal) {
  Material* material = document_.InsertMaterial(NewMaterial());
  Object* probe = AddProbe();
  Object* child = probe->InsertLast(NewObject(type::kNull));
  // One link leads into the copied tree and one out of it. In the copy the first must lead to the
  // copied child, the second still to the same material.
  probe->Data().Set(1, Link(child));
  probe->Data().Set(2, Link(material));
  Object* copy = document_.InsertObject(CopyOf(*probe));
  EXPECT_EQ(copy->Data().GetLink(1).Resolve(&document_), copy->FirstChild());
  EXPECT_EQ(copy->Data().GetLink(2).Resolve(&document_), material);
  EXPECT_NE(copy->GetMarker(), probe->GetMarker());

  const auto render = document_.CopyForRender();
  // Objects inserted without a neighbour go to the front, so the probe is last. A render copy
  // keeps the markers, unlike a plain copy.
  EXPECT_EQ(render->LastObject()->GetMarker(), probe->GetMarker());
  // The same link leads to the material of the document it is resolved in.
  EXPECT_EQ(render->LastObject()->Data().GetLink(2).Resolve(render.get()), render->FirstMaterial());

  document_.RemoveMaterial(material);
  EXPECT_EQ(copy->Data().GetLink(2).Resolve(&document_), nullptr);
}

TEST_F(DocumentTest, ProtectionTagsHoldPositionAndRotation) {
  Object* object = document_.InsertObject(NewObject(type::kCamera));
  Tag* protection = object->MakeTag(type::kProtectionTag);
  protection->Data().Set(param::kProtectRotation, int32_t{1});
  object->SetRotation({1, 0, 0});
  object->SetPosition({1, 2, 3});
  // A matrix with nothing but an offset: the move was accepted and the rotation was not.
  EXPECT_EQ(object->Local(), (Matrix{{1, 2, 3}}));
  protection->Data().Set(param::kProtectRotation, int32_t{0});
  object->SetRotation({1, 0, 0});
  EXPECT_NEAR(object->Rotation().x, 1, 1e-15);
}

TEST_F(DocumentTest, ACubeIsAsLargeAsItsSize) {
  Object* cube = document_.InsertObject(NewObject(type::kCube));
  cube->Data().Set(param::kCubeSize, Vector(10, 20, 30));
  document_.Evaluate();
  EXPECT_EQ(cube->Bounds().half_size, Vector(5, 10, 15));
}

TEST(Application, ClosingTheActiveDocumentLeavesNoneActive) {
  Document* document = OpenDocument(std::make_unique<Document>());
  // Taken now, so that the check after closing needn't read from the document.
  const uint64_t id = document->Id();
  SetActiveDocument(document);
  EXPECT_EQ(FindDocument(id), document);
  CloseDocument(document);
  EXPECT_EQ(ActiveDocument(), nullptr);
  EXPECT_EQ(FindDocument(id), nullptr);
}

TEST(Application, APlugInMayCloseItsOwnDocument) {
  struct Closer : GeneratorPlugin {
    // Puts the object on the list, so that Execute is called from within Evaluate.
    void AddToExecution(Object& object, ExecutionList& list) override { list.Add(object, 1000); }
    void Execute(Object&, Document& document, const StopTest*, int, int) override {
      CloseDocument(&document);
      // The document is closed but must still exist, because Evaluate is running on it.
      EXPECT_TRUE(document.FirstObject());
    }
  };
  RegisterGenerator({.id = 43, .flags = plugin_flag::kExecutes}, std::make_unique<Closer>);
  Document* document = OpenDocument(std::make_unique<Document>());
  const uint64_t id = document->Id();
  document->InsertObject(NewObject(43));
  document->Evaluate();
  EXPECT_EQ(FindDocument(id), nullptr);
  // Finishes what closing left pending while the type is still registered.
  RunPending();
  ForgetRegistrations();
}

TEST(Application, ChangeEventsArriveLaterAndOnce) {
  // Clears out events that earlier tests may have left.
  RunPending();
  std::vector<int32_t> heard;
  const auto listening = ListenToEvents([&](int32_t id) { heard.push_back(id); });
  PostChangeEvent();
  PostEvent(1026);
  PostChangeEvent();
  EXPECT_TRUE(heard.empty());
  RunPending();
  // The two change events became one, in the place of the first.
  EXPECT_THAT(heard, ElementsAre(kSceneChanged, 1026));
}

TEST(Registration, CanBeRefused) {
  const PluginInfo info{.id = 42, .name = "Refused"};
  {
    // Holds until the end of the block. The refused attempt must not take the id, since it is
    // registered for real below.
    const RegistrationRefusal refusal(PluginKind::kGenerator, 42);
    EXPECT_FALSE(RegisterGenerator(info, std::make_unique<ProbeGenerator>));
  }
  EXPECT_FALSE(RegisterGenerator(info, nullptr));
  EXPECT_TRUE(RegisterGenerator(info, std::make_unique<ProbeGenerator>));
  EXPECT_FALSE(RegisterGenerator(info, std::make_unique<ProbeGenerator>)) << "the id is taken";
  {
    const CreationRefusal refusal(42);
    EXPECT_FALSE(NewObject(42));
  }
  EXPECT_TRUE(NewObject(42));
  ForgetRegistrations();
  EXPECT_FALSE(NewObject(42));
}

}  // namespace
}  // namespace host
