/*
 * Connects the host's preferences page to the stored preferences and carries changes on to the
 * scene and the network settings. GetParameter and SetParameter treat the gradient, texts and
 * files by name, look up everything else among the preference descriptions, and leave unknown ids
 * to the base class. A change is stored first; then either the network settings are pushed or the
 * views and projectors are updated. The two buttons arrive through OnMessage, and the connection
 * test reports from a background thread.
 */
#include "windows/preferences/projector_prefs_page.h"

#include <memory>
#include <string>

#include "host/application.h"
#include "host/description.h"
#include "host/questions.h"
#include "host/registration.h"
#include "networkconfig/connection_test.h"
#include "networkconfig/settings.h"
#include "projector/slides/slide_update.h"
#include "scene/materials/preference_updates.h"
#include "shell/prefs_gradient.h"
#include "shell/projector_prefs.h"
#include "windows/preferences/background_report.h"

namespace halvo {
namespace {

constexpr char kDescription[] = "projectorprefs";

host::Value ShownValue(const PrefDescription& description) {
  const double value = ReadPref(description);
  switch (description.kind) {
    case PrefKindWhole:
      // Adding a half before the cut rounds to the nearest whole number, so 12.6 is shown as 13.
      return static_cast<std::int32_t>(value + 0.5);
    case PrefKindSwitch:
      return value >= 0.5;
    default:
      return value;
  }
}

// A percentage typed as a number is meant as one.
double TypedValue(const PrefDescription& description, double value) {
  // Only real numbers with a maximum of 1 or less count as fractions. For them 75 is stored as
  // 0.75, while 1 stays 1 and means the whole, not one per cent. Everything is clamped afterwards.
  const bool is_fraction = description.kind == PrefKindReal && description.maximum <= 1;
  return description.Clamp(is_fraction && value > 1 ? value / 100 : value);
}

void StoreNumber(const PrefDescription& description, const host::Value& value) {
  EditPrefs([&](host::Container& container) {
    container.Set(description.id, TypedValue(description, host::AsReal(value)));
    // A change of direction also overwrites both stored coordinates, in the same edit, so the old
    // place isn't kept for the new direction. These two are set directly and don't pass through
    // Clamp.
    if (description.id == pref::kThrowScaleHorizontal) {
      container.Set(pref::kThrowScaleX, -1.0);
      container.Set(pref::kThrowScaleY, -1.0);
    }
  });
}

// What the projectors of the scene keep of a preference.
void UpdateProjectors(std::int32_t pref) {
  // Only the preferences named here need work on the document; for the others, the redraw and the
  // change event in SetParameter are all that happens.
  if (pref == pref::kMaterialMix || pref == pref::kMaterialBrightness) {
    ApplyPrefsToModuleMaterials(host::ActiveDocument());
  } else if (pref == pref::kLensLightLoss) {
    RefreshAllProjectorsCache(host::ActiveDocument());
  } else if (pref == pref::kLuminousSlides) {
    // From lights to cameras or back.
    ReapplySlidesEverywhere(host::ActiveDocument());
    RefreshAllProjectorsCache(host::ActiveDocument());
  } else if (pref == pref::kPatternFile || pref == pref::kPatternPictureSize ||
             pref == pref::kPatternNameSize) {
    ReapplySlidesEverywhere(host::ActiveDocument());
  }
}

void ResetPlacements() {
  EditPrefs([](host::Container& container) {
    for (const std::int32_t id :
         {pref::kThrowScaleX, pref::kThrowScaleY, pref::kThrowScaleLength, pref::kThrowScaleThickness,
          pref::kProjectorHudX, pref::kProjectorHudY, pref::kProjectorHudScale, pref::kLumaHudX,
          pref::kLumaHudY, pref::kLumaHudScale}) {
      // The result is used without a test, so every id in the list needs a description. All
      // defaults are written in one edit, and the views are told once after it.
      container.Set(id, FindPrefDescription(id)->default_value);
    }
  });
  host::RedrawViews();
  host::PostChangeEvent();
}

void TestConnection() {
  // Done before the thread starts, so that the test runs with the proxy and certificate as they
  // are stored now.
  PushNetworkPreferences();
  // Captures nothing, so nothing of the page has to outlive the test.
  const auto test = [](const ShowProgress& show_progress) {
    show_progress("Testing the connection to the database server");
    quern::ConnectionTestResult result;
    return ConnectionReport(quern::RunConnectionTest(result));
  };
  if (!ReportFromBackground(test)) host::ShowMessage("The connection cannot be tested now.");
}

// Keeps nothing itself: every value lives among the preferences.
class ProjectorPrefsPage : public host::PreferencesPlugin {
 public:
  bool Init(host::Node& node, bool) override {
    InitValue(node, 0);
    return true;
  }

  bool InitValue(host::Node&, std::int32_t) override {
    return EditPrefs([](host::Container& container) {
      // Only what is absent is filled in, so values that the user has stored survive. These three
      // are read straight from the container, not through a description.
      if (!container.Has(pref::kPatternFile)) container.Set(pref::kPatternFile, host::FileName{});
      if (!container.Has(pref::kProxy)) container.Set(pref::kProxy, std::string());
      if (!container.Has(pref::kCompanyCertificate))
        container.Set(pref::kCompanyCertificate, host::FileName{});
    });
  }

  void Describe(host::Node&, host::Description& description) override { description.Load(kDescription); }

  bool GetParameter(host::Node& node, const host::ParameterId& id, host::Value& value) override {
    const std::int32_t pref = id.first.id;
    // May be null. Texts and file names are then shown empty.
    const auto container = host::WorldContainer(kPrefsPage);
    if (pref == pref::kGradient) {
      value = host::MakeValue(ReadPrefsGradient());
    } else if (pref == pref::kProxy) {
      value = container ? container->GetText(pref) : std::string();
    } else if (pref == pref::kCompanyCertificate || pref == pref::kPatternFile) {
      value = host::FileName{container ? container->GetFileName(pref) : std::string()};
    } else if (const PrefDescription* description = FindPrefDescription(pref)) {
      value = ShownValue(*description);
    } else {
      return PreferencesPlugin::GetParameter(node, id, value);
    }
    return true;
  }

  bool SetParameter(host::Node& node, const host::ParameterId& id, const host::Value& value) override {
    const std::int32_t pref = id.first.id;
    if (pref == pref::kProxy || pref == pref::kCompanyCertificate) {
      // These two concern the network alone: they return early, without touching projectors, and
      // hand the new values on at once.
      EditPrefs([&](host::Container& container) { container.Set(pref, value); });
      host::RedrawViews();
      PushNetworkPreferences();
      return true;
    }
    if (pref == pref::kGradient) {
      const auto gradient = host::AsCustom<host::Gradient>(value);
      // A value that holds no gradient leaves the stored knots as they are.
      if (gradient)
        EditPrefs([&](host::Container& container) { WritePrefsGradientKnots(container, *gradient); });
      CountPrefsChange();
    } else if (pref == pref::kPatternFile) {
      EditPrefs([&](host::Container& container) { container.Set(pref, value); });
    } else if (const PrefDescription* description = FindPrefDescription(pref)) {
      StoreNumber(*description, value);
    } else {
      return PreferencesPlugin::SetParameter(node, id, value);
    }
    host::RedrawViews();
    // Comes after the value has been stored, so whatever reads the preferences from here on finds
    // the new one. The change event follows last, when the projectors are up to date.
    UpdateProjectors(pref);
    host::PostChangeEvent();
    return true;
  }

  bool OnMessage(host::Node& node, std::int32_t message, const host::MessageData& data) override {
    // Other messages, and buttons with other ids, go on to the base class.
    if (message == host::message::kButton && data.parameter == pref::kTestConnection) {
      TestConnection();
      return true;
    }
    if (message == host::message::kButton && data.parameter == pref::kResetPlacements) {
      ResetPlacements();
      return true;
    }
    return PreferencesPlugin::OnMessage(node, message, data);
  }
};

}  // namespace

bool RegisterProjectorPrefs() {
  // Comes first, so that the container is there before the host can open the page.
  EnsurePrefsContainer();
  // The page below refers to this description by name, so it isn't registered when this fails.
  if (!host::RegisterDescription(kPrefsPage, kDescription)) return false;
  host::PluginInfo info;
  info.id = kPrefsPage;
  info.name = "Halvo Engine";
  info.description = kDescription;
  return host::RegisterPreferencesPage(info, [] { return std::make_unique<ProjectorPrefsPage>(); });
}

std::string ConnectionReport(const quern::ConnectionTestResult& result) {
  std::string report = result.message + "\n\nProxy: ";
  // The report is shown on the screen, so a login within the proxy's address is taken out.
  report += result.proxy.empty() ? "direct" : quern::WithoutCredentials(result.proxy);
  // The source is added in brackets only when there is one; an empty one and "none" both count as
  // no source. Without proxy and source, the line reads "Proxy: direct".
  if (!result.proxy_source.empty() && result.proxy_source != "none")
    report += " (" + result.proxy_source + ")";
  if (!result.company_certificate.empty()) report += "\nCompany certificate: " + result.company_certificate;
  if (!result.detail.empty()) report += "\n" + result.detail;
  return report;
}

void PushNetworkPreferences() {
  const auto container = host::WorldContainer(kPrefsPage);
  // Without stored preferences, empty values are passed on, which replace whatever was passed
  // before. This has to be called after every change of either preference, as SetParameter does.
  if (!container) return quern::ApplyNetworkPreferences({}, {});
  quern::ApplyNetworkPreferences(container->GetText(pref::kProxy),
                                 container->GetFileName(pref::kCompanyCertificate));
}

}  // namespace halvo
