-- The layout of a projector database, schema 1.10. Lengths are metres, weights kilograms.
-- Texts that label one small list are unique, so that a row can be inserted by its label.
PRAGMA user_version = 1010;

CREATE TABLE Brands (IdBrand INTEGER PRIMARY KEY AUTOINCREMENT, Label TEXT NOT NULL);
CREATE TABLE Series (
  IdSerie INTEGER PRIMARY KEY AUTOINCREMENT,
  IdBrand INTEGER NOT NULL REFERENCES Brands(IdBrand),
  Label TEXT NOT NULL,
  UNIQUE (IdBrand, Label));
CREATE TABLE ChassisColor (IdChassisColor INTEGER PRIMARY KEY AUTOINCREMENT, Label TEXT NOT NULL UNIQUE);
CREATE TABLE LensMounting (IdLensMounting INTEGER PRIMARY KEY AUTOINCREMENT, Label TEXT NOT NULL UNIQUE);
CREATE TABLE ChipTechnology (IdChipTechnology INTEGER PRIMARY KEY AUTOINCREMENT, Label TEXT NOT NULL UNIQUE);
CREATE TABLE LampType (IdLampType INTEGER PRIMARY KEY AUTOINCREMENT, Label TEXT NOT NULL UNIQUE);
CREATE TABLE LensType (IdLensType INTEGER PRIMARY KEY AUTOINCREMENT, Label TEXT NOT NULL UNIQUE);
CREATE TABLE AccessoryType (IdAccessoryType INTEGER PRIMARY KEY AUTOINCREMENT, Label TEXT NOT NULL UNIQUE);
CREATE TABLE FrameType (IdFrameType INTEGER PRIMARY KEY AUTOINCREMENT, Label TEXT NOT NULL UNIQUE);

CREATE TABLE Texture (IdTexture INTEGER PRIMARY KEY AUTOINCREMENT, FileName TEXT, MimeType TEXT, FileData BLOB);
CREATE TABLE PbrMaterial (
  IdPbrMaterial INTEGER PRIMARY KEY AUTOINCREMENT,
  Label TEXT,
  AlbedoTextureId INTEGER, AlbedoColor TEXT,
  NormalTextureId INTEGER,
  RoughnessTextureId INTEGER, RoughnessValue REAL,
  MetalnessTextureId INTEGER, MetalnessValue REAL,
  OcclusionTextureId INTEGER,
  EmissiveTextureId INTEGER, EmissiveColor TEXT, EmissiveIntensity REAL);
CREATE TABLE Model3D (
  Model3DName TEXT NOT NULL, FileFormat TEXT NOT NULL, ModelFile BLOB,
  PRIMARY KEY (Model3DName, FileFormat));
CREATE TABLE Model3DMaterial (
  Model3DName TEXT NOT NULL, SlotIndex INTEGER NOT NULL, SlotName TEXT,
  IdPbrMaterial INTEGER, IdPbrMaterialOn INTEGER,
  PRIMARY KEY (Model3DName, SlotIndex));
CREATE INDEX idx_Model3DMaterial_IdPbrMaterial ON Model3DMaterial(IdPbrMaterial);

CREATE TABLE Projectors (
  IdProjector INTEGER PRIMARY KEY AUTOINCREMENT,
  IdBrand INTEGER, Label TEXT, Ref TEXT,
  MatrixH INTEGER, MatrixV INTEGER,
  Width REAL, Height REAL, Depth REAL,
  Model3DName TEXT,
  StackMaxWNF INTEGER,
  IdChipTechnology INTEGER REFERENCES ChipTechnology(IdChipTechnology), ChipSizeD REAL,
  IdLampType INTEGER REFERENCES LampType(IdLampType),
  LumensNormalISO REAL, LumensNormalANSI REAL, LumensEcoISO REAL, LumensEcoANSI REAL,
  ImageRatioH REAL, ImageRatioV REAL,
  Weight REAL, PowerNormal220 REAL, PowerEco220 REAL,
  HasQuadPixelDrive INTEGER,
  IdPbrMaterial INTEGER,
  RefreshRate REAL, ContrastRatio INTEGER,
  VInclination REAL, HInclination REAL,
  PowerStrike220 REAL, ChipSizeL REAL, StackHeightWNF REAL,
  IdChassisColor INTEGER REFERENCES ChassisColor(IdChassisColor),
  IdLensMounting INTEGER REFERENCES LensMounting(IdLensMounting),
  IdSerie INTEGER REFERENCES Series(IdSerie));
CREATE TABLE Lenses (
  IdLens INTEGER PRIMARY KEY AUTOINCREMENT,
  Ref TEXT, Label TEXT, Model3DName TEXT,
  IdBrand INTEGER, Weight REAL, IdPbrMaterial INTEGER,
  IdLensType INTEGER REFERENCES LensType(IdLensType),
  MinFValue REAL, MaxFValue REAL);
CREATE TABLE Relations (
  IdProjector INTEGER NOT NULL REFERENCES Projectors(IdProjector) ON DELETE CASCADE,
  IdLens INTEGER NOT NULL REFERENCES Lenses(IdLens) ON DELETE CASCADE,
  CommercialRatioMin REAL, CommercialRatioMax REAL,
  FormulaRatioLWSW TEXT, FormulaRatioLTSW TEXT, FormulaRatioLWL TEXT, FormulaRatioLTL TEXT,
  ImageCirclePolygon TEXT,
  IsDefault INTEGER NOT NULL DEFAULT 0,
  CenterLensX REAL, CenterLensY REAL,
  PriorityLensesRange INTEGER NOT NULL DEFAULT 0,
  LuminosityLossW REAL, LuminosityLossT REAL,
  PRIMARY KEY (IdProjector, IdLens));

CREATE TABLE Accessories (
  IdAccessory INTEGER PRIMARY KEY AUTOINCREMENT,
  Label TEXT, Ref TEXT,
  IdAccessoryType INTEGER REFERENCES AccessoryType(IdAccessoryType),
  IdBrand INTEGER, Model3DName TEXT, IdPbrMaterial INTEGER, Weight REAL);
CREATE TABLE ProjectorAccessories (
  IdProjector INTEGER NOT NULL REFERENCES Projectors(IdProjector) ON DELETE CASCADE,
  IdAccessory INTEGER NOT NULL REFERENCES Accessories(IdAccessory) ON DELETE CASCADE,
  PRIMARY KEY (IdProjector, IdAccessory));
CREATE TABLE RelationAccessories (
  IdProjector INTEGER NOT NULL, IdLens INTEGER NOT NULL,
  IdAccessory INTEGER NOT NULL REFERENCES Accessories(IdAccessory) ON DELETE CASCADE,
  PRIMARY KEY (IdProjector, IdLens, IdAccessory),
  FOREIGN KEY (IdProjector, IdLens) REFERENCES Relations(IdProjector, IdLens) ON DELETE CASCADE);
CREATE TABLE AccessoryFrame (
  IdAccessory INTEGER PRIMARY KEY REFERENCES Accessories(IdAccessory) ON DELETE CASCADE,
  IdFrameType INTEGER NOT NULL DEFAULT 1 REFERENCES FrameType(IdFrameType),
  StackMaxTableMount INTEGER, StackMaxCeilingMount INTEGER, StackHeight REAL);
CREATE TABLE RelationAccessoryConflict (
  IdProjector INTEGER NOT NULL, IdLens INTEGER NOT NULL,
  IdAccessory INTEGER NOT NULL REFERENCES Accessories(IdAccessory) ON DELETE CASCADE,
  ConflictType INTEGER NOT NULL,
  PRIMARY KEY (IdProjector, IdLens, IdAccessory),
  FOREIGN KEY (IdProjector, IdLens) REFERENCES Relations(IdProjector, IdLens) ON DELETE CASCADE);
CREATE INDEX idx_RelationAccessoryConflict_IdAccessory ON RelationAccessoryConflict(IdAccessory);
CREATE TABLE SchemaMetadata (
  TableName TEXT NOT NULL, ColumnName TEXT NOT NULL, Description TEXT,
  PRIMARY KEY (TableName, ColumnName));

INSERT INTO ChassisColor (Label) VALUES ('Black'), ('White');
INSERT INTO LensMounting (Label) VALUES ('Interchangeable'), ('Built-In');
INSERT INTO FrameType (IdFrameType, Label) VALUES (1, 'Full frame'), (2, 'Half frame');
