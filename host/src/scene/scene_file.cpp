/*
 * Saves a document as text and builds it again from that text. Writing goes from the heading and
 * version through the document, hooks, render settings, view and materials to the object tree;
 * reading picks a method by the word in front of each entry and gets its nodes from NodeFactory or
 * the document. Plug-ins write and read their own part as a list of values. Errors collect in the
 * TextReader, so the reading methods carry on, and Read checks at the end whether the document may
 * be handed out. LoadScene and SaveScene add the file around the text.
 */
#include "host/scene_file.h"

#include <filesystem>

#include "host/border.h"
#include "host/document.h"
#include "host/registration.h"
#include "host/viewport.h"
#include "missing.h"
#include "node_factory.h"
#include "values/value_text.h"

namespace host {
namespace {

constexpr std::string_view kHeading = "halvo-host-scene";
// Read compares this for equality, so raising it shuts out all scenes written before.
constexpr int32_t kVersion = 1;

// A video post is what remains after the other three casts, so the answer means something only for
// nodes of a kind that can have a plug-in.
PluginKind KindOf(const Node& node) {
  if (dynamic_cast<const Object*>(&node)) return PluginKind::kGenerator;
  if (dynamic_cast<const Shader*>(&node)) return PluginKind::kShader;
  if (dynamic_cast<const SceneHook*>(&node)) return PluginKind::kSceneHook;
  return PluginKind::kVideoPost;
}

// The numbers 3 and 17 after "node_bits" become "node_bits 3 17 ;". No count is written, so the
// reader needs the semicolon to find the end.
void AppendNumbers(std::string& out, std::string_view word, const std::vector<int32_t>& numbers) {
  // Nothing is written for an empty list, as an absent entry stands for the start value.
  if (numbers.empty()) return;
  out += word;
  for (int32_t number : numbers) out += ' ' + std::to_string(number);
  out += " ;\n";
}

}  // namespace

// Every node is written as its kind, its type and a block of entries. Absent entries are at their start
// value. A scene that is written by hand can also have "new" objects, which start with the values that the
// user finds on a new one, and "set" parameters as the user does: one after the other, as they are written.
class SceneFile {
 public:
  static std::string Write(const Document& document);
  static std::unique_ptr<Document> Read(std::string_view text, std::string* error);

 private:
  static void WriteNode(std::string& out, std::string_view kind, const Node& node);
  static void WriteObject(std::string& out, const Object& object);
  static void WriteView(std::string& out, const View& view);

  // The entries of a block up to its end; `read_owned` takes those that are nodes.
  template <typename ReadOwned>
  static void ReadBlock(TextReader& in, Node& node, const ReadOwned& read_owned);
  static void ReadPlugin(TextReader& in, Node& node);
  static void ReadView(TextReader& in, View& view);
  static void ReadEdits(TextReader& in, Object& object);
  static std::unique_ptr<Object> ReadObject(TextReader& in, bool is_new);
  static std::unique_ptr<Tag> ReadTag(TextReader& in);
  static std::unique_ptr<Material> ReadMaterial(TextReader& in);
  static std::unique_ptr<Shader> ReadShader(TextReader& in);
  static std::unique_ptr<VideoPost> ReadVideoPost(TextReader& in);
  static void ReadHook(TextReader& in, Document& document);
  static void ReadTopLevel(TextReader& in, std::string_view kind, Document& document);
};

// Leaves the block open, so that the caller can add the nodes that this one owns. Each call has to
// be followed by a closing brace.
void SceneFile::WriteNode(std::string& out, std::string_view kind, const Node& node) {
  out += kind;
  out += ' ' + std::to_string(node.type_) + " {\nmarker ";
  AppendMarker(out, node.marker_);
  out += "\nname ";
  AppendQuoted(out, node.name_);
  out += '\n';
  if (node.bits_) out += "bits " + std::to_string(node.bits_) + '\n';
  std::vector<int32_t> node_bits;
  for (size_t i = 0; i < node.node_bits_.size(); ++i) {
    // The positions of the set bits are written, not a pattern, so the text doesn't depend on how
    // many bits there are.
    if (node.node_bits_[i]) node_bits.push_back(static_cast<int32_t>(i));
  }
  AppendNumbers(out, "node_bits", node_bits);
  out += "data ";
  AppendContainer(out, node.data_);
  SequentialFile own;
  node.WriteOwnValues(own);
  // The += returns `out` itself, so the word is in place before the list is appended.
  AppendList(out += "\nown ", own.Values());
  if (node.plugin_) {
    const auto* missing = node.PluginAs<MissingPlugin>();
    const Registration* plugin = FindRegistration(KindOf(node), node.type_);
    SequentialFile file;
    CallModule(node.type_, "save", [&] { return node.plugin_->Write(file); });
    out += "\nplugin " + std::to_string(missing ? missing->Level() : plugin ? plugin->info.level : 0) + ' ';
    AppendList(out, file.Values());
  }
  out += '\n';
  // A shader can own shaders in turn, which is why this calls itself. Nothing else goes into a
  // shader's block, so it's closed at once.
  for (const Shader* shader = node.FirstShader(); shader; shader = shader->Next()) {
    WriteNode(out, "shader", *shader);
    out += "}\n";
  }
}

// Tags and children are written from first to last, and ReadObject appends each at the end, so
// their order survives.
void SceneFile::WriteObject(std::string& out, const Object& object) {
  WriteNode(out, "object", object);
  for (const Tag* tag = object.FirstTag(); tag; tag = tag->Next()) {
    WriteNode(out, "tag", *tag);
    out += "}\n";
  }
  for (const Object* child = object.FirstChild(); child; child = child->Next()) WriteObject(out, *child);
  out += "}\n";
}

// Link, camera and frame share one list without names, so ReadView must take them in the same
// order. The view's container follows outside the list.
void SceneFile::WriteView(std::string& out, const View& view) {
  SequentialFile file;
  file.Write(view.SceneCameraLink());
  const Matrix& camera = view.editor_camera;
  for (const Vector& part : {camera.off, camera.v1, camera.v2, camera.v3}) file.Write(part);
  for (int32_t side : {view.frame.left, view.frame.top, view.frame.right, view.frame.bottom})
    file.Write(side);
  AppendList(out += "view ", file.Values());
  AppendContainer(out += ' ', view.Data());
  out += '\n';
}

std::string SceneFile::Write(const Document& document) {
  std::string out = std::string(kHeading) + ' ' + std::to_string(kVersion) + '\n';
  WriteNode(out, "document", document);
  out += "}\n";
  for (const auto& hook : document.SceneHooks()) {
    WriteNode(out, "hook", *hook);
    out += "}\n";
  }
  // This block stays open until the posts are written, because ReadTopLevel accepts them only
  // inside the settings.
  WriteNode(out, "settings", document.ActiveRenderSettings());
  for (const VideoPost* post = document.ActiveRenderSettings().FirstVideoPost(); post; post = post->Next()) {
    WriteNode(out, "post", *post);
    out += "}\n";
  }
  out += "}\n";
  WriteView(out, document.ActiveView());
  for (const Material* material = document.FirstMaterial(); material; material = material->Next()) {
    WriteNode(out, "material", *material);
    out += "}\n";
  }
  for (const Object* object = document.FirstObject(); object; object = object->Next())
    WriteObject(out, *object);
  return out;
}

// The level and the list are taken from the text even if the node has no plug-in; otherwise the
// next entry would start in the middle of them.
void SceneFile::ReadPlugin(TextReader& in, Node& node) {
  const auto level = in.Integer<int32_t>();
  SequentialFile file = in.ReadList();
  if (!node.plugin_) return;
  // The second test catches a failed read from the list that the plug-in didn't report itself.
  if (!CallModule(node.type_, "load", [&] { return node.plugin_->Read(file, level); }) || file.HasFailed()) {
    in.Fail("damaged values of plug-in " + std::to_string(node.type_));
  }
}

// Handles the entries that any node can have and offers other words to `read_owned`, which returns
// false for those it doesn't know. Entries take effect in the order of the text, and a repeated
// one replaces the value before it, except for bits, shaders and owned nodes, which add up.
template <typename ReadOwned>
void SceneFile::ReadBlock(TextReader& in, Node& node, const ReadOwned& read_owned) {
  // Held until the block is finished, so nested blocks hold one each.
  const TextReader::Level level(in);
  in.Expect('{');
  // The test for a failure ends the loop when damaged text has no closing brace.
  while (!in.Take('}') && !in.HasFailed()) {
    const std::string_view word = in.Word();
    if (word == "marker") {
      node.marker_ = in.ReadMarker();
    } else if (word == "name") {
      node.name_ = in.Quoted();
    } else if (word == "bits") {
      node.bits_ = in.Integer<uint32_t>();
    } else if (word == "node_bits") {
      while (!in.Take(';') && !in.HasFailed()) {
        const auto number = in.Integer<uint32_t>();
        // Numbers beyond the set are skipped without an error: if it holds 64 bits, 63 is set and
        // 64 is ignored.
        if (number < node.node_bits_.size()) node.node_bits_.set(number);
      }
    } else if (word == "data") {
      node.data_ = in.ReadContainer();
    } else if (word == "own") {
      SequentialFile own = in.ReadList();
      node.ReadOwnValues(own);
      if (own.HasFailed()) in.Fail("damaged values of type " + std::to_string(node.type_));
    } else if (word == "plugin") {
      ReadPlugin(in, node);
    } else if (word == "shader") {
      node.InsertShader(ReadShader(in));
    } else if (!read_owned(word)) {
      in.Fail("unknown entry");
    }
  }
}

// For nodes that own nothing but shaders: any other word in their block is an error.
constexpr auto kNothingOwned = [](std::string_view) { return false; };

// Reads pairs of an id and a value and applies each at once, so a later edit works on the result
// of the earlier ones.
void SceneFile::ReadEdits(TextReader& in, Object& object) {
  in.Expect('{');
  while (!in.Take('}') && !in.AtEnd()) {
    const auto id = in.Integer<int32_t>();
    const Value value = in.ReadValue();
    // Keeps a pair that was only half read from reaching the object.
    if (!in.HasFailed()) object.EditParameter(id, value);
  }
}

std::unique_ptr<Object> SceneFile::ReadObject(TextReader& in, bool is_new) {
  const auto type = in.Integer<int32_t>();
  auto object = NodeFactory::MakeObject(type, !is_new);
  if (!object) object = NodeFactory::MakeUnknownObject(type);
  ReadBlock(in, *object, [&](std::string_view word) {
    if (word == "tag") {
      // ReadTag returns null for an unknown type, which InsertTag accepts; the failure is already
      // noted in the reader.
      object->InsertTag(ReadTag(in), object->LastTag());
    } else if (word == "object" || word == "new") {
      object->InsertLast(ReadObject(in, word == "new"));
    } else if (word == "set") {
      ReadEdits(in, *object);
    } else {
      return false;
    }
    return true;
  });
  return object;
}

std::unique_ptr<Tag> SceneFile::ReadTag(TextReader& in) {
  auto tag = NodeFactory::MakeTag(in.Integer<int32_t>());
  if (!tag) {
    in.Fail("unknown type of tag");
    return nullptr;
  }
  ReadBlock(in, *tag, kNothingOwned);
  return tag;
}

std::unique_ptr<Material> SceneFile::ReadMaterial(TextReader& in) {
  auto material = NodeFactory::MakeMaterial(in.Integer<int32_t>());
  if (!material) {
    in.Fail("unknown type of material");
    return nullptr;
  }
  ReadBlock(in, *material, kNothingOwned);
  return material;
}

std::unique_ptr<Shader> SceneFile::ReadShader(TextReader& in) {
  const auto type = in.Integer<int32_t>();
  auto shader = NodeFactory::MakeShader(type, true);
  if (!shader) shader = NodeFactory::MakeUnknownShader(type);
  ReadBlock(in, *shader, kNothingOwned);
  return shader;
}

std::unique_ptr<VideoPost> SceneFile::ReadVideoPost(TextReader& in) {
  const auto type = in.Integer<int32_t>();
  auto post = NodeFactory::MakeVideoPost(type, true);
  if (!post) post = NodeFactory::MakeUnknownVideoPost(type);
  ReadBlock(in, *post, kNothingOwned);
  return post;
}

void SceneFile::ReadHook(TextReader& in, Document& document) {
  const auto type = in.Integer<int32_t>();
  SceneHook* hook = document.FindSceneHook(type);
  if (!hook) {
    document.hooks_.push_back(NodeFactory::MakeUnknownHook(type));
    hook = document.hooks_.back().get();
    document.Adopt(*hook);
  }
  document.Leave(*hook);  // its marker changes
  ReadBlock(in, *hook, kNothingOwned);
  // Has to wait for the end of the block, when the marker is the one from the text.
  document.Enter(*hook);
}

void SceneFile::ReadView(TextReader& in, View& view) {
  // The saved camera is to be used as it is. Read sets this flag beforehand, so it stays on only
  // for scenes without a view entry.
  view.shows_all_first = false;
  SequentialFile file = in.ReadList();
  view.SetSceneCamera(file.Read<Link>());
  Matrix& camera = view.editor_camera;
  for (Vector* part : {&camera.off, &camera.v1, &camera.v2, &camera.v3}) *part = file.Read<Vector>();
  for (int* side : {&view.frame.left, &view.frame.top, &view.frame.right, &view.frame.bottom}) {
    *side = file.Read<int32_t>();
  }
  // One test after all the reads is enough, as a failure stays noted in the list.
  if (file.HasFailed()) in.Fail("damaged view");
  view.Data() = in.ReadContainer();
}

void SceneFile::ReadTopLevel(TextReader& in, std::string_view kind, Document& document) {
  if (kind == "document") {
    // The type is read only to get past it, since the document exists already.
    in.Integer<int32_t>();
    ReadBlock(in, document, kNothingOwned);
  } else if (kind == "hook") {
    ReadHook(in, document);
  } else if (kind == "settings") {
    in.Integer<int32_t>();
    RenderSettings& settings = document.ActiveRenderSettings();
    // The settings belong to the document already, so they leave it while the block may replace
    // their marker, and enter again afterwards.
    document.Leave(settings);
    ReadBlock(in, settings, [&](std::string_view word) {
      // The word is tested first, because ReadVideoPost takes text from the reader as soon as it's
      // called.
      return word == "post" && settings.InsertVideoPost(ReadVideoPost(in));
    });
    document.Enter(settings);
  } else if (kind == "view") {
    ReadView(in, document.ActiveView());
  } else if (kind == "material") {
    document.InsertMaterial(ReadMaterial(in), document.LastMaterial());
  } else if (kind == "object" || kind == "new") {
    // Placed after the last object, with no parent, so the top level keeps the order of the text.
    document.InsertObject(ReadObject(in, kind == "new"), nullptr, document.LastObject());
  } else {
    in.Fail("unknown entry");
  }
}

// Returns null and fills `error`, if there is one, when the heading, the version or any entry is
// wrong. A document that was read in part is destroyed, never returned.
std::unique_ptr<Document> SceneFile::Read(std::string_view text, std::string* error) {
  const auto report = [&](std::string why) {
    if (error) *error = std::move(why);
    return nullptr;
  };
  TextReader in(text);
  if (in.Word() != kHeading || in.Integer<int32_t>() != kVersion) return report("not a scene of this host");
  auto document = std::make_unique<Document>();
  document->ActiveView().shows_all_first = true;
  while (!in.AtEnd()) ReadTopLevel(in, in.Word(), *document);
  if (in.HasFailed()) return report(in.Error());

  document->inserted_.clear();
  // Markers are collected instead of pointers, because a plug-in may remove nodes while it handles
  // the message. A pointer to such a node would dangle; its marker just isn't found any more.
  std::vector<Marker> nodes;
  document->ForEachOwned([&](Node& node) { nodes.push_back(node.GetMarker()); });
  for (const Marker& marker : nodes) {
    if (Node* node = document->FindNode(marker)) {
      // Sent only when the whole scene is read, so a plug-in can already reach nodes that come
      // later in the text.
      node->Send(message::kDocumentEvent, {.kind = document_event::kLoaded, .document = document.get()});
    }
  }
  return document;
}

std::unique_ptr<Document> ReadScene(std::string_view text, std::string* error) {
  return SceneFile::Read(text, error);
}

// The lock is held until the text is complete, so that the whole tree is written under it.
std::string WriteScene(const Document& document) {
  const auto lock = document.Lock();
  return SceneFile::Write(document);
}

std::unique_ptr<Document> LoadScene(const Location& location, std::string* error) {
  const auto bytes = ReadFile(location);
  if (!bytes) {
    if (error) *error = "can't be read";
    return nullptr;
  }
  // The reader works on the loaded bytes through a view with a length, without a closing zero.
  // `bytes` lives until the end of the function and so outlasts it.
  auto document = ReadScene({reinterpret_cast<const char*>(bytes->data()), bytes->size()}, error);
  if (document) document->path = location;
  return document;
}

// The path changes only after the file was replaced, so a failed save leaves the document with its
// former one.
bool SaveScene(Document& document, const Location& location) {
  if (!ReplaceFile(location, WriteScene(document))) return false;
  document.path = location;
  return true;
}

}  // namespace host
