-- The local database as it is shipped; the build turns this into "fiberTesterDB.db".

-- Id is the phone's date and time as text, so it is neither unique nor in order. WrittenAt, in
-- milliseconds since the epoch, serves the removal of old rows.
CREATE TABLE LogTable (
  Id TEXT,
  LogType TEXT,
  LogText TEXT,
  Category TEXT,
  Field1 TEXT,
  Field2 TEXT,
  Field3 TEXT,
  Field4 TEXT,
  Field5 TEXT,
  WrittenAt INTEGER
);
CREATE INDEX LogTable_WrittenAt ON LogTable (WrittenAt);

CREATE TABLE ProjectRole (
  Project TEXT,
  Role TEXT
);

CREATE TABLE Error_Code (
  Date_Time TEXT,
  Error_Code INTEGER,
  Message TEXT,
  Device_Serial_Number TEXT,
  Software_Version TEXT,
  Hardware_Version TEXT,
  Setup_Type TEXT
);

CREATE TABLE AutoMated_Autotest (
  Date_Time TEXT,
  Test_Count INTEGER,
  Length REAL,
  Delay REAL,
  Fiber1_Loss850 REAL,
  Fiber1_Loss1300 REAL,
  Fiber1_Uncalibrated_Power_850 REAL,
  Fiber1_Uncalibrated_Power_1300 REAL,
  Fiber1_Margin850 REAL,
  Fiber1_Margin1300 REAL,
  Fiber1_Battery_Voltage REAL,
  Fiber1_Battery_Current REAL,
  Fiber2_Loss850 REAL,
  Fiber2_Loss1300 REAL,
  Fiber2_Uncalibrated_Power_850 REAL,
  Fiber2_Uncalibrated_Power_1300 REAL,
  Fiber2_Margin850 REAL,
  Fiber2_Margin1300 REAL,
  Fiber2_Battery_Voltage REAL,
  Fiber2_Battery_Current REAL,
  Mac_ID TEXT,
  Device_Temperature REAL
);
