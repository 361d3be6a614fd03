-- Invented machines of three invented makers, with figures such as real data sheets have.
PRAGMA foreign_keys = ON;

INSERT INTO Brands (IdBrand, Label) VALUES (1, 'Aurivex'), (2, 'Solmira'), (3, 'Kestrune');
INSERT INTO Series (IdSerie, IdBrand, Label) VALUES
  (1, 1, 'Lyra'), (2, 1, 'Orion'), (3, 2, 'Helio'), (4, 3, 'Monolith');
INSERT INTO ChipTechnology (IdChipTechnology, Label) VALUES (1, '3LCD'), (2, '1-chip DLP'), (3, '3-chip DLP');
INSERT INTO LampType (IdLampType, Label) VALUES (1, 'Laser phosphor'), (2, 'RGB laser'), (3, 'Xenon');
INSERT INTO LensType (IdLensType, Label) VALUES (1, 'Zoom'), (2, 'Fixed'), (3, 'Ultra short throw');
INSERT INTO AccessoryType (IdAccessoryType, Label) VALUES (1, 'Frame'), (2, 'Cap'), (3, 'Rigging'), (4, 'Filter');

-- A grey noise of 8 x 8 pixels, for the grain of painted metal.
INSERT INTO Texture (IdTexture, FileName, MimeType, FileData) VALUES (1, 'painted_metal.png', 'image/png', X'89504E470D0A1A0A0000000D4948445200000008000000080800000000E164E1570000004F4944415478DA05C1590A80201000D0B9FFC98A6C9972E9C7C030C60C435CF2B7F780B390488813566DB354C30EA6D48E4C737031CBAADF26884FF28ABE1916BC25BA1C218C05B16F2F1C5E12375AFCDFC33803F32A6FED0000000049454E44AE426082');

INSERT INTO PbrMaterial (IdPbrMaterial, Label, AlbedoTextureId, AlbedoColor, RoughnessValue, MetalnessValue,
                         EmissiveColor, EmissiveIntensity) VALUES
  (1, 'LensBody',      NULL, '1C1C1E', 0.45, 0.6, NULL,     NULL),
  (2, 'LensOff',       NULL, '2A3038', 0.05, 0.0, NULL,     NULL),
  (3, 'LensOn',        NULL, 'F4F7FF', 0.05, 0.0, 'DDE8FF', 4.0),
  (4, 'Black chassis', NULL, '202124', 0.60, 0.2, NULL,     NULL),
  (5, 'White chassis', NULL, 'E9E9E6', 0.55, 0.1, NULL,     NULL),
  (6, 'Frame steel',   1,    '8E9196', 0.40, 0.9, NULL,     NULL);

INSERT INTO Projectors (IdProjector, IdBrand, IdSerie, Label, Ref, MatrixH, MatrixV, ImageRatioH, ImageRatioV,
                        Width, Height, Depth, Weight, Model3DName, IdPbrMaterial, IdChassisColor, IdLensMounting,
                        IdChipTechnology, ChipSizeD, IdLampType, HasQuadPixelDrive) VALUES
  (1,  1, 1, 'Lyra 5',        'LY-5W',   1920, 1200, 16, 10,  0.405, 0.148, 0.358, 9.1,   'Lyra body',    5, 2, 2, 1, 0.64, 1, 0),
  (2,  1, 1, 'Lyra 8',        'LY-8W',   1920, 1200, 16, 10,  0.498, 0.168, 0.440, 16.8,  'Lyra 8 body',  5, 2, 2, 1, 0.76, 1, 0),
  (3,  1, 2, 'Orion 12',      'OR-12W',  1920, 1200, 16, 10,  0.498, 0.211, 0.581, 23.5,  'Orion body',   4, 1, 1, 2, 0.67, 1, 0),
  (4,  1, 2, 'Orion 14 Quad', 'OR-14Q',  1920, 1200, 16, 10,  0.498, 0.211, 0.581, 24.2,  'Orion body',   4, 1, 1, 2, 0.67, 1, 1),
  (5,  2, 3, 'Helio 16',      'HE-16W',  1920, 1200, 16, 10,  0.598, 0.270, 0.725, 43.8,  'Helio body',   4, 1, 1, 3, 0.96, 1, 0),
  (6,  2, 3, 'Helio 20 Quad', 'HE-20Q',  1920, 1200, 16, 10,  0.598, 0.270, 0.725, 49.0,  'Helio body',   5, 2, 1, 3, 0.96, 1, 1),
  (7,  2, 3, 'Helio 30',      'HE-30W',  1920, 1200, 16, 10,  0.700, 0.343, 0.940, 78.5,  'Helio 30 body', 4, 1, 1, 3, 0.96, 1, 0),
  (8,  3, 4, 'Monolith 25 X', 'MO-25X',  4096, 2160, 256, 135, 0.752, 0.604, 1.185, 124.0, 'Monolith body', 4, 1, 1, 3, 1.38, 3, 0),
  (9,  3, 4, 'Monolith 40',   'MO-40U',  3840, 2160, 16, 9,   0.760, 0.480, 1.150, 118.0, 'Monolith 40 body', 4, 1, 1, 3, 1.38, 1, 0),
  (10, 3, 4, 'Monolith 50',   'MO-50X',  4096, 2160, 256, 135, 0.800, 0.585, 1.320, 157.0, 'Monolith 50 body', 4, 1, 1, 3, 1.38, 2, 0);
UPDATE Projectors SET ChipSizeL = round(ChipSizeD * MatrixH / sqrt(MatrixH * MatrixH + MatrixV * MatrixV), 3);

CREATE TEMP TABLE Figures (id, iso, ansi, eco, power, eco_power, strike, hertz, contrast, vertical, horizontal, stack, pitch);
INSERT INTO Figures VALUES
  (1,  5200,  5000,  3600,  318,  215,  NULL, 60,  2500000, 360,  360,  0, NULL),
  (2,  8200,  8000,  5700,  515,  348,  NULL, 60,  2500000, 360,  360,  0, NULL),
  (3,  12500, 12000, 8700,  925,  640,  NULL, 120, 10000,   360,  360,  2, 0.225),
  (4,  14000, 13400, 9800,  1040, 720,  NULL, 120, 10000,   360,  360,  2, 0.225),
  (5,  16500, 16000, 12800, 1390, 980,  NULL, 120, 20000,   360,  360,  3, 0.290),
  (6,  21000, 20000, 15800, 1740, 1230, NULL, 240, 20000,   360,  360,  3, 0.290),
  (7,  30500, 30000, 22500, 2480, 1760, NULL, 120, 20000,   360,  360,  2, 0.370),
  (8,  NULL,  25000, NULL,  5200, NULL, 7800, 60,  2400,    15,   5,    0, NULL),
  (9,  41000, 40000, 30000, 3650, 2600, NULL, 120, NULL,    NULL, NULL, 2, 0.510),
  (10, 52000, 50000, 37500, 4950, 3500, NULL, 120, 5000,    30,   10,   0, NULL);
UPDATE Projectors SET
  LumensNormalISO = iso, LumensNormalANSI = ansi, LumensEcoISO = eco, LumensEcoANSI = round(eco * ansi / iso, -1),
  PowerNormal220 = power, PowerEco220 = eco_power, PowerStrike220 = strike,
  RefreshRate = hertz, ContrastRatio = contrast, VInclination = vertical, HInclination = horizontal,
  StackMaxWNF = stack, StackHeightWNF = pitch
FROM Figures WHERE id = IdProjector;

INSERT INTO Lenses (IdLens, IdBrand, Label, Ref, IdLensType, MinFValue, MaxFValue, Weight, Model3DName, IdPbrMaterial) VALUES
  (1,  1, 'Lyra built-in zoom',   NULL,    1, 1.6, 2.1,  NULL, 'Lyra lens',       1),
  (2,  1, 'Orion mirror lens',    'OL-04', 3, 2.0, 2.0,  6.4,  'Orion mirror lens', 1),
  (3,  1, 'Orion short zoom',     'OL-09', 1, 2.0, 2.3,  2.1,  'Short lens',      1),
  (4,  1, 'Orion standard zoom',  'OL-14', 1, 1.8, 2.4,  1.4,  'Standard lens',   1),
  (5,  1, 'Orion long zoom',      'OL-22', 1, 1.8, 2.5,  1.6,  'Long lens',       1),
  (6,  1, 'Orion tele zoom',      'OL-39', 1, 2.0, 2.6,  2.3,  'Long lens',       1),
  (7,  2, 'Helio fixed short',    'HL-07', 2, 2.5, 2.5,  3.9,  'Short lens',      1),
  (8,  2, 'Helio short zoom',     'HL-10', 1, 2.5, 2.6,  3.4,  'Short lens',      1),
  (9,  2, 'Helio standard zoom',  'HL-15', 1, 2.5, 2.5,  2.8,  'Standard lens',   1),
  (10, 2, 'Helio long zoom',      'HL-20', 1, 2.5, 2.7,  2.9,  'Standard lens',   1),
  (11, 2, 'Helio tele zoom',      'HL-35', 1, 2.5, 3.1,  3.2,  'Long lens',       1),
  (12, 2, 'Helio far tele zoom',  'HL-60', 1, 2.5, 3.4,  3.7,  'Long lens',       1),
  (13, 3, 'Monolith short zoom',  'ML-11', 1, 2.5, 2.7,  12.5, 'Monolith lens',   1),
  (14, 3, '',                     'ML-16', 1, 2.5, 2.6,  9.8,  'Monolith lens',   1),
  (15, 3, 'Monolith tele zoom',   'ML-30', 1, 2.5, 3.2,  11.2, 'Monolith lens',   NULL);

-- How far a lens stands from a picture of diagonal D, in metres: slope x D + offset, at the wide and
-- at the tele end. Shifts are how far the picture moves each way, in picture widths; losses are percent.
CREATE TEMP TABLE Optics (lens, wide, wide_offset, tele, tele_offset, shift_h, shift_v, loss_wide, loss_tele);
INSERT INTO Optics VALUES
  (3,  0.6900, -0.0430, 0.8490, -0.0560, 0.10, 0.26, 6,    9),
  (4,  1.0270, -0.0610, 1.4530, -0.0790, 0.15, 0.37, 0,    12),
  (5,  1.4500, -0.0700, 2.3800, -0.0980, 0.15, 0.37, 0,    14),
  (6,  2.3900, -0.1010, 4.2600, -0.1520, 0.15, 0.37, 3,    18),
  (7,  0.5780, -0.0370, 0.5780, -0.0370, 0.05, 0.12, 8,    8),
  (8,  0.8150, -0.0566, 0.9764, -0.0736, 0.10, 0.25, 5,    7),
  (9,  1.1186, -0.0857, 1.4458, -0.1085, 0.15, 0.34, 0,    4),
  (10, 1.4312, -0.0832, 2.0795, -0.1162, 0.15, 0.34, 0,    8),
  (11, 2.0647, -0.1131, 4.0041, -0.1765, 0.15, 0.34, 2,    15),
  (12, 3.9600, -0.1810, 6.1500, -0.2440, 0.15, 0.34, 6,    21),
  (13, 0.8900, -0.0700, 1.1800, -0.0910, 0.12, 0.22, 4,    6),
  (14, 1.1600, -0.0880, 1.7900, -0.1240, 0.17, 0.28, 0,    5),
  (15, 1.7800, -0.1230, 3.5600, -0.2110, 0.17, 0.28, NULL, NULL);

-- A lens fits every interchangeable machine of its maker. The ratios on the data sheet hold for a picture
-- 5 m wide. An Orion's formulas have decimal commas, as some makers write them.
CREATE TEMP VIEW Fits AS
  SELECT IdProjector, MatrixV * 1.0 / MatrixH AS aspect, sqrt(1 + pow(MatrixV * 1.0 / MatrixH, 2)) AS diagonal, Optics.*
  FROM Projectors JOIN Lenses USING (IdBrand) JOIN Optics ON lens = IdLens
  WHERE IdLensMounting = 1;
INSERT INTO Relations
  SELECT IdProjector, lens,
         round(wide * diagonal + wide_offset / 5, 2), round(tele * diagonal + tele_offset / 5, 2),
         printf('(%.4f*SW*RACINE(1+MV*MV/(MH*MH))%+.4f)/SW', wide, wide_offset),
         printf('(%.4f*SW*RACINE(1+MV*MV/(MH*MH))%+.4f)/SW', tele, tele_offset),
         printf('%.4f*L*RACINE(1+MV*MV/(MH*MH))/(L%+.4f)', wide, -wide_offset),
         printf('%.4f*L*RACINE(1+MV*MV/(MH*MH))/(L%+.4f)', tele, -tele_offset),
         NULL, 0, 0, 0, lens, loss_wide, loss_tele
  FROM Fits;
UPDATE Relations SET
  FormulaRatioLWSW = replace(FormulaRatioLWSW, '.', ','), FormulaRatioLTSW = replace(FormulaRatioLTSW, '.', ','),
  FormulaRatioLWL = replace(FormulaRatioLWL, '.', ','), FormulaRatioLTL = replace(FormulaRatioLTL, '.', ',')
WHERE IdLens BETWEEN 3 AND 6;
-- The standard zoom comes with the machine; the Monolith 25 X is sold without a lens.
UPDATE Relations SET IsDefault = 1 WHERE IdLens IN (4, 9, 14) AND IdProjector <> 8;

-- Shift is widest along one axis alone, so the picture's corners reach round an ellipse.
WITH RECURSIVE Step(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM Step WHERE i < 19),
  Corner AS (
    SELECT i, CASE WHEN i / 5 IN (0, 3) THEN 1 ELSE -1 END AS side_x, CASE WHEN i / 5 < 2 THEN 1 ELSE -1 END AS side_y,
           radians(90 * (i / 5) + 22.5 * (i % 5)) AS angle
    FROM Step),
  Outline AS (
    SELECT IdProjector, lens,
           json_group_array(json_object('x', round(side_x * 0.5 + shift_h * cos(angle), 4),
                                        'y', round(side_y * aspect / 2 + shift_v * sin(angle), 4))) AS polygon
    FROM (SELECT * FROM Fits CROSS JOIN Corner ORDER BY IdProjector, lens, i)
    GROUP BY IdProjector, lens)
UPDATE Relations SET ImageCirclePolygon = polygon
FROM Outline WHERE Outline.IdProjector = Relations.IdProjector AND lens = IdLens;

-- Lenses without published formulas: a built-in zoom that throws upwards, and a mirror lens of one ratio.
INSERT INTO Relations (IdProjector, IdLens, CommercialRatioMin, CommercialRatioMax, IsDefault, CenterLensX, CenterLensY) VALUES
  (1, 1, 1.32, 2.14, 1, 0, 0.3125),
  (2, 1, 1.36, 2.21, 1, 0, 0.3125),
  (3, 2, 0.38, 0.38, 0, 0, 0),
  (4, 2, 0.38, 0.38, 0, 0, 0);

INSERT INTO Accessories (IdAccessory, IdBrand, Label, Ref, IdAccessoryType, Weight, Model3DName, IdPbrMaterial) VALUES
  (1, 1, 'Orion stacking frame',      'OF-1',  1, 14.5, 'Orion frame',    6),
  (2, 2, 'Helio stacking frame',      'HF-1',  1, 21.0, 'Helio frame',    6),
  (3, 2, 'Helio half frame',          'HF-2',  1, 11.5, NULL,             6),
  (4, 3, 'Monolith frame',            'MF-1',  1, 48.0, 'Monolith frame', 6),
  (5, 1, 'Orion lens cap',            'OC-1',  2, 0.1,  NULL,             4),
  (6, 2, 'Helio lens cap',            'HC-1',  2, 0.1,  'Lens cap',       4),
  (7, 2, 'Safety clamp set',          'HR-1',  3, 3.2,  NULL,             NULL),
  (8, 3, 'Smoke filter box',          'MS-1',  4, 5.6,  'Filter box',     6);
INSERT INTO AccessoryFrame VALUES
  (1, 1, 3, 2, 0.265), (2, 1, 4, 3, 0.325), (3, 2, 2, 1, 0.300), (4, 1, NULL, NULL, 0.680);
INSERT INTO ProjectorAccessories VALUES
  (3, 1), (3, 5), (4, 1), (4, 5), (5, 2), (5, 3), (5, 6), (5, 7), (6, 2), (6, 3), (6, 6), (6, 7), (7, 6), (7, 7),
  (8, 4), (8, 8), (9, 4), (9, 8), (10, 4);
INSERT INTO RelationAccessories SELECT IdProjector, IdLens, 6 FROM Relations WHERE IdLens = 7;
-- The mirror lens folds back over the frame's bars; a wide beam grazes what stands before the body.
INSERT INTO RelationAccessoryConflict VALUES
  (3, 2, 1, 2), (4, 2, 1, 2), (3, 2, 5, 2), (5, 7, 2, 1), (6, 7, 2, 1), (5, 7, 7, 2), (8, 13, 8, 1);
