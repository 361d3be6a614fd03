#pragma once

#include <deque>
#include <vector>

#include "host/dialog.h"
#include "host/object.h"
#include "windows/configuration/config_areas.h"
#include "windows/configuration/config_values.h"
#include "windows/configuration/model_lists.h"

namespace halvo {

inline constexpr int32_t kProjectorConfiguration = 1069549;

// The panel "Projector Configuration". It shows the projector that the user selected last, keeps every edit
// to itself until Apply, and then writes all of them into all selected projectors.
class ProjectorConfigDialog final : public host::Dialog {
 public:
  ProjectorConfigDialog();

  // None: the active one. Edits of the projector that was shown before are dropped.
  bool OpenFor(host::Object* projector);
  bool RestoreFrom(void* layout);

 protected:
  void CreateLayout() override;
  bool InitValues() override;
  bool Command(int32_t gadget, const host::Container& action) override;
  void SceneChanged() override;

 private:
  // The projector, and those that an Apply would reach.
  host::Object* Followed() const;
  std::vector<host::Object*> Targets() const;
  void FollowActiveProjector();
  void Follow(host::Object* projector);
  void LoadProjector();

  // The staged values with what the gadgets show now.
  ConfigValues ShownValues() const;
  void PushStagedToGadgets();
  void ApplyToTargets();
  void ApplyAndClose();
  void CloseIfWanted();

  // The two sections; only that of the present type has gadgets.
  void RebuildSections();
  void BuildDatabaseSection();
  void BuildCustomSection();
  void AddToggle(param::Id shown);
  void AddMasterToggle();
  void FillBrandCombo();
  quern::RowId LensOfModel() const;  // none for a model that the projector hasn't taken yet
  void FillFrameAccessoryCombos();

  // What follows from a choice.
  void ChooseType();
  void ChooseBrand();
  void ChooseModel(quern::RowId model);
  void ChooseLensType();
  void HoldThrowRatios();
  void ToggleEye(int32_t gadget);
  void RefreshHeader();
  void RefreshSpecifications();
  void UpdateApplyButton();

  host::Link followed_;
  std::vector<host::Link> selection_;  // when the followed one was last decided on
  ConfigValues staged_, baseline_;
  bool custom_ = false;             // the section that is laid out
  quern::RowId labelled_lens_ = 0;  // frames and accessories say what they are to it

  ModelRows models_;
  ConfigHeaderArea header_;
  ConfigSpecArea specifications_;
  SeriesListArea series_list_{models_};
  ModelListArea model_list_{models_};
  VisibilityToggleArea master_toggle_{staged_};
  std::deque<VisibilityToggleArea> toggles_;  // by gadget, from kFirstToggle
};

// There is one panel.
bool OpenProjectorConfigDialog(host::Object* projector);
bool RestoreProjectorConfigDialog(void* layout);

}  // namespace halvo
