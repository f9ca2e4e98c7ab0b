using System.Globalization;
using Rollendra.Bench;

if (args is ["colours", var file])
{
    Console.WriteLine(Picture.CountColours(file));
    return 0;
}

var four = PhysicsFigures.StepWithMarbles(4);
Print("physics step, 4 marbles on 1,000 blocks, ms", four, 0.15);
Print("physics step, 100 marbles on 1,000 blocks, ms", PhysicsFigures.StepWithMarbles(100), 0.8);
Print("200,000 ground triangles add to a step, ms", PhysicsFigures.StepWithMarbles(4, 200_000) - four, 0.15);
Print("physics step, 100 marbles in a heap, ms", PhysicsFigures.StepWithHeap(), 1.5);
Print("colliders of 1,000 blocks taken in, ms", PhysicsFigures.TakeInBlocks(), 20);
return 0;

static void Print(string name, double value, double limit) =>
    Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{name}: {value:0.###} (limit {limit:0.##})"));
