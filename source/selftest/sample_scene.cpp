/*
 * Builds two made-up scenes in memory, so that the report can be checked without loading a file.
 * MakeSampleScene gives four projectors with figures that fit each other, two of them rigs of two
 * machines, and a camera choice for each. MakeRigScene gives the smallest case for the notes on a
 * rig whose lens falls short. Checks elsewhere rely on some of these numbers, such as the first
 * projector's 3840 x 2400, so a change here can fail them.
 */
#include "selftest/sample_scene.h"

#include <utility>

namespace halvo {
namespace {

// Fills in what follows from the number: "1" gives the label "P1", the name "Projector P1" and the
// key "proj:design1". The label has to be set before the name, which is made from it. Pitch is
// copied from tilt, so the fourth projector, with a tilt of -90, gets a pitch of -90.
ReportProjectorRow MakeRow(const char* number, ReportProjectorRow row) {
  row.label = std::string("P") + number;
  row.name = "Projector " + row.label;
  row.key = std::string("proj:design") + number;
  row.direction_known = true;
  row.pitch = row.tilt;
  return row;
}

}  // namespace

ReportScene MakeSampleScene() {
  ReportScene scene{.document_name = "tavro_v12.c4d",
                    .database_version = "2026.09",
                    .projectors = {},
                    .cameras = {{"top", "Camera: top view", "Top view"},
                                {"view", "Camera: current viewport", "Viewport"},
                                {"cam:audience", "Camera: audience view", "Audience view"}}};
  // The base for the first two projectors, which change their own copies. Distance over image
  // width has to stay between throw_min and throw_max: 4200 / 1300 is about 3.23, inside 2.9 to
  // 4.2.
  const ReportProjectorRow large{.model = "PX-30K Laser",
                                 .lumens = 30000,
                                 .resolution_x = 3840,
                                 .resolution_y = 2400,
                                 .throw_min = 2.9,
                                 .throw_max = 4.2,
                                 .power_w = 1150,
                                 .lens_exit = {-600, 300, 4200},
                                 .tilt = 4.1,
                                 .distance = 4200,
                                 .image_width = 1300,
                                 .image_height = 810,
                                 .lux = 192,
                                 .group = "S1 left"};
  ReportProjectorRow first = large;
  first.piled = 2;
  first.shift_h = 12;
  first.shift_v = 18.5;
  first.image_circle = true;
  // The two vertical shifts lie about evenly around the rig's 18.5: 23.66 for the machine at -21
  // and 13.33 for the one at 21.
  first.machines = {{.letter = 0, .offset_y = -21, .shift_h = 12, .shift_v = 23.66, .pitch = 4.1},
                    {.letter = 1, .row = 1, .offset_y = 21, .shift_h = 12, .shift_v = 13.33, .pitch = 4.1}};

  ReportProjectorRow second = large;
  second.lens_exit.x = 600;
  second.group = "S1 right";
  second.beside = 2;
  second.shift_h = -12;
  second.shift_v = 18.5;
  second.fits = false;
  second.image_circle = true;
  // The offset of 45 is about 6.92 % of half the image width of 1300. Around the rig's -12 that
  // makes about -18.92 and -5.08. The first machine stops at -15, and the 3.92 % that it lacks,
  // taken of 650, is the 25.5 by which it lands off.
  second.machines = {
      {.letter = 0,
       .offset_x = -45,
       .shift_h = -15,
       .shift_v = 18.5,
       .lands_off = true,
       .lands_off_distance = 25.5,
       .pitch = 4.1,
       .short_h = true},
      {.letter = 1, .column = 1, .offset_x = 45, .shift_h = -5.07, .shift_v = 18.5, .pitch = 4.1}};

  // Inside its throw range as well: 3860 / 800 is about 4.83, between 4.2 and 7.0.
  const ReportProjectorRow third{.model = "PX-20K Laser",
                                 .lumens = 20000,
                                 .resolution_x = 3840,
                                 .resolution_y = 2400,
                                 .throw_min = 4.2,
                                 .throw_max = 7.0,
                                 .power_w = 850,
                                 .lens_exit = {1800, 300, 3800},
                                 .tilt = 11.7,
                                 .distance = 3860,
                                 .image_width = 800,
                                 .image_height = 500,
                                 .lux = 178,
                                 .group = "S2"};
  // Points straight down from a height of 850, with a short throw: 850 / 1000 is 0.85, between
  // 0.75 and 0.95.
  const ReportProjectorRow fourth{.model = "PX-12K Laser",
                                  .lumens = 12000,
                                  .resolution_x = 1920,
                                  .resolution_y = 1200,
                                  .throw_min = 0.75,
                                  .throw_max = 0.95,
                                  .power_w = 480,
                                  .lens_exit = {0, 850, 900},
                                  .tilt = -90,
                                  .distance = 850,
                                  .image_width = 1000,
                                  .image_height = 625,
                                  .lux = 200,
                                  .group = "S3"};
  scene.projectors = {MakeRow("1", first), MakeRow("2", second), MakeRow("3", third), MakeRow("4", fourth)};
  // Runs over the finished rows, after MakeRow has set their labels, names and keys. The three
  // fixed cameras and four projectors make seven choices.
  for (const ReportProjectorRow& row : scene.projectors) scene.cameras.push_back(CameraOf(row));
  return scene;
}

ReportScene MakeRigScene() {
  ReportProjectorRow row{.label = "P1", .name = "Left", .piled = 2};
  row.resolution_x = 3840;
  row.resolution_y = 2400;
  row.image_circle = true;
  // The first machine is left plain and the second carries every mark of a lens that falls short,
  // so red text in the report can only come from the second.
  row.machines = {{.letter = 0},
                  {.letter = 1,
                   .row = 1,
                   .shift_v = -90,
                   .lands_off = true,
                   .lands_off_distance = 12,
                   .pitch = 8.83,
                   .short_v = true}};
  ReportScene scene;
  scene.document_name = "rig";
  scene.projectors = {std::move(row)};
  return scene;
}

}  // namespace halvo
