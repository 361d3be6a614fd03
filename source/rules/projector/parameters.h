// The parameters of a "Custom Projector", by which every other part reads and writes projectors.
// Lengths are centimetres. A projector is a database projector while kSource is 0.
#pragma once

#include <array>
#include <cstdint>

namespace halvo {

constexpr std::int32_t kCustomProjectorType = 1067157;

namespace param {

using Id = std::int32_t;

// Model, lens and naming.
constexpr Id kBrandFilter = 1001;
constexpr Id kProjectorId = 1002;
constexpr Id kLensId = 1003;       // 0: chosen automatically
constexpr Id kBuiltLens = 1004;    // a text: "0" while no lens covers the throw ratio
constexpr Id kAutoName = 1005;     // the last name that the module gave
constexpr Id kAutoNameKey = 1006;  // projector and lens of that name
constexpr Id kProjectionBase = 1010;

// Texts of the optics.
constexpr Id kInfoGroup = 1100;
constexpr Id kMatrixText = 1101;
constexpr Id kLumensText = 1102;
constexpr Id kThrowWindowText = 1103;
constexpr Id kBuiltLensWindowText = 1108;
constexpr Id kWidthText = 2102;
constexpr Id kDistanceText = 2103;
constexpr Id kPixelSizeText = 2104;
constexpr Id kLuxText = 2105;
constexpr Id kReadoutGroup = 3000;
constexpr Id kSolvedWidth = 3001;
constexpr Id kSolvedHeight = 3002;
constexpr Id kFeasibilityText = 3003;

// Optics.
constexpr Id kOpticsGroup = 2000;
constexpr Id kOpticsMode = 2001;  // 1 width, 2 distance, 3 pixel size, 4 illuminance
constexpr Id kScreenWidth = 2002;
constexpr Id kDistance = 2003;
constexpr Id kPixelSize = 2004;  // millimetres
constexpr Id kLux = 2005;
constexpr Id kDistanceMin = 2006;
constexpr Id kDistanceMax = 2007;
constexpr Id kThrowRatio = 2008;
constexpr Id kShiftH = 2009;  // image widths, like the vertical one
constexpr Id kShiftV = 2010;
constexpr Id kLockedLensOption = 2012;
constexpr Id kBanking = 2013;  // radians
constexpr Id kFreeFromTarget = 2014;
constexpr Id kCalcBlock = 2015;
constexpr Id kThrowScaleGroup = 2016;
constexpr Id kThrowScale = 2017;
constexpr Id kQuadPixelDrive = 2019;

// Display, slide and beam colour.
constexpr Id kDisplayGroup = 4000;
constexpr Id kShowCones = 4001;
constexpr Id kShowHandles = 4002;
constexpr Id kShowCard = 4003;
constexpr Id kShowCardButtons = 4004;
constexpr Id kShowThrowScale = 4005;
constexpr Id kShowScreen = 4006;
constexpr Id kLensLock = 4007;
constexpr Id kDrawUnselected = 4008;
constexpr Id kShowBankingRing = 4009;
constexpr Id kColour = 4010;
constexpr Id kSlideOn = 4011;  // on while absent
constexpr Id kSlideFile = 4012;
constexpr Id kDisplayCaption = 4020;
constexpr Id kShowAllButton = 4021;
constexpr Id kResetDisplayButton = 4022;

// The projector's source, and the values of a custom one.
constexpr Id kSource = 5000;
constexpr Id kMatrixH = 5001;
constexpr Id kMatrixV = 5002;
constexpr Id kLumens = 5003;
constexpr Id kThrowRatioMin = 5004;
constexpr Id kThrowRatioMax = 5005;
constexpr Id kOpenPanelButton = 5010;
constexpr Id kVisibilityMask = 5011;
constexpr Id kSlideIntensity = 5013;
constexpr Id kBodyGroup = 5100;
constexpr Id kBodyWidth = 5102;
constexpr Id kBodyHeight = 5103;
constexpr Id kBodyDepth = 5104;
constexpr Id kPictureGroup = 5110;
constexpr Id kLensGroup = 5200;
constexpr Id kLensType = 5201;
constexpr Id kLensDiameter = 5202;
constexpr Id kLensL1 = 5203;
constexpr Id kLensOffsetX = 5204;
constexpr Id kLensOffsetY = 5205;
constexpr Id kShiftUp = 5206;
constexpr Id kShiftDown = 5207;
constexpr Id kShiftLeft = 5208;
constexpr Id kShiftRight = 5209;
constexpr Id kLensL2 = 5211;
constexpr Id kLensL3 = 5212;
constexpr Id kLensRotation = 5213;  // degrees
constexpr Id kShownShiftH = 5214;   // only shown, never stored: kShiftH in display units
constexpr Id kShownShiftV = 5215;
constexpr Id kOpticalCentreX = 5216;
constexpr Id kOpticalCentreY = 5217;
constexpr Id kCustomFrame = 5301;  // the older switch
constexpr Id kFrameWidth = 5302;
constexpr Id kFrameHeight = 5303;
constexpr Id kFrameDepth = 5304;
constexpr Id kFrameTube = 5305;
constexpr Id kSavePresetButton = 5500;
constexpr Id kLoadPresetButton = 5501;

// Specification texts.
constexpr Id kSpecGroup = 6000;
constexpr std::array<Id, 24> kSpecTexts = {6010, 6011, 6012, 6020, 6021, 6022, 6023, 6024,
                                           6025, 6026, 6027, 6030, 6031, 6040, 6041, 6042,
                                           6043, 6044, 6045, 6046, 6050, 6051, 6052, 6053};
constexpr Id kBrandText = 6010;  // some of these by name
constexpr Id kModelText = 6011;
constexpr Id kLensText = 6051;
constexpr Id kInfoSheet = 6100;

// Stacking, frame and accessory. The two choices hold a database id plus 1000.
constexpr Id kStackUnits = 7001;  // piled up
constexpr Id kOldStackAnchor = 7002;
constexpr Id kStackPitch = 7004;
constexpr Id kStacking = 7007;
constexpr Id kShowStackUnits = 7008;
constexpr Id kStackUnitsCross = 7009;  // side by side
constexpr Id kStackLayoutText = 7010;
constexpr Id kStackLightText = 7011;
constexpr Id kStackLoadText = 7012;
constexpr Id kStackGap = 7013;
constexpr Id kFirstMachineText = 7020;
constexpr Id kLastMachineText = 7027;
constexpr Id kFrameChoice = 7030;
constexpr Id kFrameGroup = 7032;
constexpr Id kAccessoryChoice = 7033;

// Field switches, slide, numbers, casing record, manager.
constexpr Id kShowLensL2 = 9001;
constexpr Id kShowLensL3 = 9002;
constexpr Id kShowLensRotation = 9003;
constexpr Id kShowSpecification = 9004;
constexpr Id kShowOpticalCentreX = 9005;
constexpr Id kShowOpticalCentreY = 9006;
constexpr Id kSlideMaterial = 9010;
constexpr Id kLensOnMaterial = 9011;
constexpr Id kSelectionStamp = 9020;
constexpr Id kKeepLight = 9021;
constexpr Id kCameraNumber = 9030;  // on cameras
constexpr Id kCasingStored = 9040;
constexpr Id kCasingBody = 9041;
constexpr Id kCasingLens = 9042;
constexpr Id kCasingColour = 9043;
constexpr Id kFrameFittedTo = 9044;
constexpr Id kActive = 9100;  // on while absent, like the lamp
constexpr Id kLamp = 9101;
constexpr Id kShowsSlide = 9102;
constexpr Id kFlatColour = 9103;
constexpr Id kLocked = 9104;
constexpr Id kSolo = 9105;
constexpr Id kGroupName = 9106;
constexpr Id kMuted = 9107;

// Hidden state.
constexpr Id kUsedMatrixH = 60010;
constexpr Id kUsedMatrixV = 60011;
constexpr Id kCentreOffsetH = 60012;
constexpr Id kCentreOffsetV = 60013;
constexpr Id kMeasuredDistance = 60014;
constexpr Id kAskedWidth = 60015;  // before the lens window clamped it
constexpr Id kProjectorPoint = 60016;
constexpr Id kScreenPoint = 60017;
constexpr Id kScreenPointValid = 60018;
constexpr Id kOneShiftServesAll = 60019;  // on while absent
constexpr Id kUnitRow = 60020;
constexpr Id kUnitColumn = 60021;
constexpr Id kFramingOffset = 60022;
constexpr Id kFramingPresent = 60023;
constexpr Id kFramingValue = 60024;
constexpr Id kAppliedStackOrigin = 60025;
constexpr Id kGapHeld = 60026;
constexpr Id kGateClearance = 60027;
constexpr Id kFollowedPlace = 60030;  // a sub-container, like the next one
constexpr Id kPlacement = 1068537;

}  // namespace param
}  // namespace halvo
