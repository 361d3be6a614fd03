-- Models of two kinds. The procedural ones come first: a few sizes, from which the body is made.
INSERT INTO Model3D VALUES
  ('Lyra body', 'procedural', json_object('format', 'halvo.procedural3d', 'version', 1, 'kind', 'projector',
    'name', 'Lyra 5', 'units', 'm', 'body', json('{"width": 0.405, "height": 0.148, "depth": 0.358}'),
    'lensMount', json('{"offsetX": 0.11, "offsetY": 0.0}'))),
  ('Monolith body', 'procedural', json_object('format', 'halvo.procedural3d', 'version', 1, 'kind', 'projector',
    'name', 'Monolith 25 X', 'units', 'm', 'body', json('{"width": 0.752, "height": 0.604, "depth": 1.185}'))),
  ('Lyra lens', 'procedural', json_object('format', 'halvo.procedural3d', 'version', 1, 'kind', 'lens',
    'name', 'Lyra built-in zoom', 'units', 'm',
    'lens', json('{"type": "straight", "diameter": 0.07, "l1": 0.02, "l2": 0.0, "l3": 0.0, "rotationDeg": 0}'))),
  ('Orion mirror lens', 'procedural', json_object('format', 'halvo.procedural3d', 'version', 1, 'kind', 'lens',
    'name', 'Orion mirror lens', 'units', 'm',
    'lens', json('{"type": "bent180", "diameter": 0.12, "l1": 0.16, "l2": 0.18, "l3": 0.12, "rotationDeg": 0}')));

-- The others are meshes, made of rings: closed outlines across the z axis, joined from one to the next
-- and closed at both ends. Metres; x right, y up, the light leaves along +z. The mount of the lens is at
-- the origin, so that bodies and lenses fit together.
CREATE TEMP TABLE Ring (
  model, part,               -- each part is a mesh of its own
  slot,                      -- the part's material slot
  points,                    -- corners of the outline, a multiple of 4
  step,                      -- place among the part's rings, from back to front
  x, y, z,                   -- centre
  half_x, half_y, radius);   -- a rectangle with round corners; a circle when all three are equal

-- A casing with bevelled ends stands on four feet; grilles lie on both sides, a collar round the lens.
CREATE TEMP TABLE Body AS
  SELECT Model3DName AS model, Width / 2 AS w, Height / 2 AS h, Depth AS d, iif(IdBrand = 1, -Width / 5, 0) AS x
  FROM Projectors WHERE Model3DName NOT IN (SELECT Model3DName FROM Model3D) GROUP BY Model3DName;
WITH Casing(step, inset, z, front) AS (VALUES (0, 0.012, 0, 0), (1, 0, 0.012, 0), (2, 0, -0.018, 1), (3, 0.012, -0.006, 1))
  INSERT INTO Ring SELECT model, 1, 0, 16, step, x, 0.006, iif(front, z, z - d), w - 0.004 - inset, h - 0.006 - inset, 0.02
  FROM Body, Casing;
WITH Foot(part, side, place) AS (VALUES (2, -1, 0.15), (3, 1, 0.15), (4, -1, 0.85), (5, 1, 0.85)), End(step) AS (VALUES (0), (1))
  INSERT INTO Ring SELECT model, part, 1, 8, step, x + side * w * 0.8, 0.01 - h, step * 0.04 - 0.02 - place * d, 0.02, 0.01, 0.004
  FROM Body, Foot, End;
WITH Grille(part, side) AS (VALUES (6, -1), (7, 1)), End(step, place) AS (VALUES (0, 0.8), (1, 0.35))
  INSERT INTO Ring SELECT model, part, 1, 8, step, x + side * (w - 0.006), 0.006, -place * d, 0.006, h * 0.6, 0.004
  FROM Body, Grille, End;
INSERT INTO Ring SELECT model, 8, 1, 24, step, 0, 0, step * 0.012 - 0.012, h * 0.7, h * 0.7, h * 0.7
  FROM Body, (SELECT 0 AS step UNION ALL SELECT 1);

-- A barrel with a grip and a hood; the front glass is a shallow dome that shines while the lens projects.
WITH Lens(model, r, length) AS (
    VALUES ('Short lens', 0.075, 0.19), ('Standard lens', 0.055, 0.13), ('Long lens', 0.06, 0.21), ('Monolith lens', 0.10, 0.28)),
  Barrel(step, wide, place) AS (VALUES (0, 0.85, 0), (1, 0.85, 0.3), (2, 0.95, 0.32), (3, 0.95, 0.6), (4, 0.85, 0.62), (5, 1, 0.97)),
  Glass(step, wide, place) AS (VALUES (0, 0.8, 0.95), (1, 0.8, 0.98), (2, 0.4, 1))
  INSERT INTO Ring SELECT model, 1, 0, 24, step, 0, 0, place * length, wide * r, wide * r, wide * r FROM Lens, Barrel
  UNION ALL SELECT model, 2, 1, 24, step, 0, 0, place * length, wide * r, wide * r, wide * r FROM Lens, Glass;

-- Frames are twelve bars round the largest machine that they carry; each bar is a short or a long box.
WITH Frame(model, centre, w, h, d) AS (
    VALUES ('Orion frame', -0.0996, 0.28, 0.13, 0.64), ('Helio frame', 0, 0.33, 0.16, 0.79),
           ('Monolith frame', 0, 0.43, 0.34, 1.38)),
  Side(i, x, y) AS (VALUES (0, -1, -1), (1, 1, -1), (2, 1, 1), (3, -1, 1)), End(step) AS (VALUES (0), (1))
  INSERT INTO Ring
  SELECT model, i + 1, 0, 8, step, centre + x * w, y * h, (step - 1) * d, 0.02, 0.02, 0.005 FROM Frame, Side, End
  UNION ALL SELECT model, 5 + i * 2 + front, 0, 8, step, centre + iif(i % 2, x * w, 0), iif(i % 2, 0, y * h),
    step * 0.04 - 0.04 - iif(front, 0, d - 0.04),
    iif(i % 2, 0.02, w), iif(i % 2, h, 0.02), 0.005
  FROM Frame, Side, End, (SELECT 0 AS front UNION ALL SELECT 1);
WITH Box(model, points, w, h, z, depth, radius) AS (
    VALUES ('Lens cap', 24, 0.1, 0.1, 0, 0.02, 0.1), ('Filter box', 8, 0.16, 0.16, 0.30, 0.09, 0.01)), End(step) AS (VALUES (0), (1))
  INSERT INTO Ring SELECT model, 1, 0, points, step, 0, 0, z + step * depth, w, h, radius FROM Box, End;

CREATE TEMP TABLE Corner AS
  WITH RECURSIVE Count(points) AS (VALUES (8), (16), (24)),
    Turn(points, i) AS (SELECT points, 0 FROM Count UNION ALL SELECT points, i + 1 FROM Turn WHERE i + 1 < points)
  SELECT points, i, radians((i + 0.5) * 360 / points) AS angle FROM Turn;
CREATE TEMP TABLE Mesh (model, part, vertices, uvs, faces, face_materials);
INSERT INTO Mesh (model, part, vertices, uvs)
  SELECT model, part,
         json_group_array(json_array(round(x + sign(cos(angle)) * (half_x - radius) + radius * cos(angle), 5),
                                     round(y + sign(sin(angle)) * (half_y - radius) + radius * sin(angle), 5), round(z, 5))),
         json_group_array(json_array(round((i + 0.5) / points, 4), round(step * 1.0 / last, 4)))
  FROM (SELECT *, max(step) OVER (PARTITION BY model, part) AS last FROM Ring JOIN Corner USING (points) ORDER BY model, part, step, i)
  GROUP BY model, part;

-- Faces turn left when seen from outside: the sides as quads, both ends as fans of triangles.
WITH Part AS (SELECT model, part, slot, points, max(step) AS last FROM Ring GROUP BY model, part),
  Face AS (
    SELECT Ring.model, Ring.part, Ring.slot, step AS place, i,
           json_array(step * points + i, step * points + (i + 1) % points,
                      (step + 1) * points + (i + 1) % points, (step + 1) * points + i) AS face
    FROM Ring JOIN Corner USING (points) JOIN Part USING (model, part, points) WHERE step < last
    UNION ALL SELECT model, part, slot, -1, i, json_array(0, i + 1, i) FROM Part JOIN Corner USING (points) WHERE i BETWEEN 1 AND points - 2
    UNION ALL SELECT model, part, slot, last, i, json_array(last * points, last * points + i, last * points + i + 1)
    FROM Part JOIN Corner USING (points) WHERE i BETWEEN 1 AND points - 2)
UPDATE Mesh SET faces = list, face_materials = slots
FROM (SELECT model, part, json_group_array(json(face)) AS list, json_group_array(slot) AS slots
      FROM (SELECT * FROM Face ORDER BY model, part, place, i) GROUP BY model, part) AS Listed
WHERE Listed.model = Mesh.model AND Listed.part = Mesh.part;

-- Lenses have the slots that light up; the rest are painted whole.
CREATE TEMP TABLE Slot (model, i, name);
INSERT INTO Slot
  SELECT DISTINCT model, slot,
         CASE WHEN model LIKE '% lens' THEN iif(slot, 'LensOn', 'LensOff') ELSE iif(slot, 'Trim', 'Casing') END
  FROM Ring;
-- A node's position has x and z changed round: {"x": forward, "y": up, "z": left}. The light leaves a lens
-- at its front glass.
CREATE TEMP VIEW Node AS
  SELECT model, json_array(
    json_object('name', 'BoxOrigin', 'transform', json_object('position', json_object('x', front, 'y', 0, 'z', 0))),
    json_object('name', 'Direction_Projection',
                'transform', json_object('position', json_object('x', front + 0.1, 'y', 0, 'z', 0)))) AS nodes
  FROM (SELECT model, round(max(z), 5) AS front FROM Ring GROUP BY model);
INSERT INTO Model3D
  SELECT model, 'json', json_object(
    'meshes', (SELECT json_group_array(json_object('vertices', json(vertices), 'uvs', json(uvs), 'faces', json(faces),
                                                   'face_materials', json(face_materials)))
               FROM (SELECT * FROM Mesh WHERE Mesh.model = Node.model ORDER BY part)),
    'materials', (SELECT json_group_array(json_object('index', i, 'name', name)) FROM Slot WHERE Slot.model = Node.model),
    'nodes', json(nodes))
  FROM Node;
INSERT INTO Model3DMaterial
  SELECT model, i, name, CASE name WHEN 'LensOn' THEN 2 WHEN 'LensOff' THEN 1 END, iif(name = 'LensOn', 3, NULL) FROM Slot;
