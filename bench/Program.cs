using System.Globalization;
using Rollendra.Bench;

if (args is ["times" or "drive", .. var words])
{
    CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
    if (!LevelFigures.UseSources())
    {
        Console.Error.WriteLine("Run this from the repository's root folder.");
        return 1;
    }

    if (args[0] == "times") LevelFigures.Print([.. words.Except(["--write"])], write: words.Contains("--write"));
    else TestDrive.Print(words);
    return 0;
}

if (args is ["crowd"])
{
    PrintCrowd();
    return 0;
}

if (args is ["interface"])
{
    PrintInterface();
    return 0;
}

if (args is ["editor"])
{
    PrintEditor();
    return 0;
}

if (args is ["menu"])
{
    PrintMenu();
    return 0;
}

if (args is ["colours", var file])
{
    Console.WriteLine(Picture.CountColours(file));
    return 0;
}

Print("program start to the first level's countdown, s", RaceFigures.StartProgram(), 3);
var (minute, bytes) = RaceFigures.PlayMinute();
Print("a race of 60 s played without a window, s", minute, 1.5);
Print("memory allocated in a steady race frame, bytes", bytes, 1024);
Print("frame of the first level, one view, ms", RaceFigures.DrawFrame(1), 33);
Print("frame of the first level, four views, ms", RaceFigures.DrawFrame(4), 50);
var (recording, saving) = RaceFigures.Record();
Print("memory that recording four balls adds to a frame, bytes", recording, 0);
Print("saving a minute of four balls holds the game up, ms", saving, 5);
Print("frame of an arena with four live cards, medium quality, ms", RaceFigures.DrawArena(), 25);

// The first run of all is slower than any later one, so it does not count.
PhysicsFigures.StepWithMarbles(4);
Print("looking for old data among 1,000 current levels, s", DataFigures.MigrateCurrent(), 0.1);
Print("loading 100 campaigns with 1,000 levels, s", DataFigures.LoadCatalogue(), 1.5);
var (cold, warm) = BlockFigures.LoadLevel(1000);
Print("loading a level of 1,000 blocks, cold, s", cold, 1);
Print("loading a level of 1,000 blocks, warm, s", warm, 0.2);
Print("reading and writing a block tree of 10,000 nodes, s", BlockFigures.StoreTree(10_000), 0.2);
Print("a million curve evaluations, s", TrackFigures.EvaluateCurve(1_000_000), 0.3);
Print("building a slide of 64 segments, ms", TrackFigures.BuildSlide(64), 2);
Print("building the same slide again, ms", TrackFigures.BuildAgain(64), 0.02);
var four = PhysicsFigures.StepWithMarbles(4);
Print("physics step, 4 marbles on 1,000 blocks, ms", four, 0.15);
Print("physics step, 100 marbles on 1,000 blocks, ms", PhysicsFigures.StepWithMarbles(100), 0.8);
Print("200,000 ground triangles add to a step, ms", PhysicsFigures.StepWithMarbles(4, 200_000) - four, 0.15);
Print("physics step, 100 marbles in a heap, ms", PhysicsFigures.StepWithHeap(), 1.5);
Print("colliders of 1,000 blocks taken in, ms", PhysicsFigures.TakeInBlocks(), 20);
PrintCrowd();
var scripts = ScriptFigures.Frame(1000);
Print("1,000 blocks with a frame script of ten nodes, a frame, ms", scripts.Time, 2);
Print("the same, bytes allocated", scripts.Bytes, 1024);
var drop = DrawingFigures.LookTrack("drop");
Print("frame on the look track, lowest quality, one view, ms", drop.Time, 33);
Print("frame on the look track, lowest quality, four views, ms", DrawingFigures.LookTrack("split").Time, 50);
Print("memory allocated in a frame with its drawing, bytes", drop.Memory, 1024);
Print("draw calls for 1,000 blocks", DrawingFigures.Blocks(1000).Calls, 150);
foreach (var (name, time, limit, allocated) in InterfaceFigures.Measure())
{
    Print($"interface frame, {name}, ms", time, limit);
    Print($"interface frame, {name}, bytes allocated", allocated, 1024);
}

PrintMenu();
PrintInterface();
PrintEditor();
return 0;

static void PrintInterface()
{
    foreach (var (name, time, limit, allocated) in InterfaceFigures.Measure())
    {
        Print($"interface frame, {name}, ms", time, limit);
        Print($"interface frame, {name}, bytes allocated", allocated, 1024);
    }
}

static void PrintCrowd()
{
    var (time, bytes) = CrowdFigures.Step(enemies: 50, movers: 200);
    Print("a step with 50 enemies and 200 moving blocks, ms", time, 1);
    Print("a step with 50 enemies and 200 moving blocks, bytes allocated", bytes, 1024);
}

static void PrintMenu()
{
    foreach (var (name, value, limit) in MenuFigures.Measure()) Print(name, value, limit);
}

static void PrintEditor()
{
    foreach (var (name, value, limit) in EditorFigures.Measure()) Print(name, value, limit);
}

static void Print(string name, double value, double limit) =>
    Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{name}: {value:0.###} (limit {limit:0.##})"));
