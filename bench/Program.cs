using System.Globalization;
using Rollendra.Bench;

if (args is ["colours", var file])
{
    Console.WriteLine(Picture.CountColours(file));
    return 0;
}

// The first run of all is slower than any later one, so it does not count.
PhysicsFigures.StepWithMarbles(4);
Print("loading 100 campaigns with 1,000 levels, s", DataFigures.LoadCatalogue(), 1.5);
var (cold, warm) = BlockFigures.LoadLevel(1000);
Print("loading a level of 1,000 blocks, cold, s", cold, 1);
Print("loading a level of 1,000 blocks, warm, s", warm, 0.2);
Print("reading and writing a block tree of 10,000 nodes, s", BlockFigures.StoreTree(10_000), 0.2);
var four = PhysicsFigures.StepWithMarbles(4);
Print("physics step, 4 marbles on 1,000 blocks, ms", four, 0.15);
Print("physics step, 100 marbles on 1,000 blocks, ms", PhysicsFigures.StepWithMarbles(100), 0.8);
Print("200,000 ground triangles add to a step, ms", PhysicsFigures.StepWithMarbles(4, 200_000) - four, 0.15);
Print("physics step, 100 marbles in a heap, ms", PhysicsFigures.StepWithHeap(), 1.5);
Print("colliders of 1,000 blocks taken in, ms", PhysicsFigures.TakeInBlocks(), 20);
foreach (var (name, time, limit, bytes) in InterfaceFigures.Measure())
{
    Print($"interface frame, {name}, ms", time, limit);
    Print($"interface frame, {name}, bytes allocated", bytes, 1024);
}

return 0;

static void Print(string name, double value, double limit) =>
    Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{name}: {value:0.###} (limit {limit:0.##})"));
