using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Scripting;
using Rollendra.Game.Templates;
using Rollendra.Game.Tests.Scripting;

namespace Rollendra.Bench;

/// <summary>What scripts cost while a level is played.</summary>
internal static class ScriptFigures
{
    private const int Frames = 500;

    /// <summary>Ten nodes that let a block bob and turn; it is solid, so the physics has to follow.</summary>
    public const string Script = """
        frame:update block:currentgameobject chance:random speed:@float=0.1 part:multiply wave:sin place:newvector3 sum:add
        move:setlocalposition turn:setlocalrotationy frame>move>turn block.gameObject>move.transform block.gameObject>turn.transform
        chance.random>part.a speed.value>part.b part.result>wave.t wave.result>place.y place.result>move.position
        chance.random>sum.a speed.value>sum.b sum.result>turn.rotation
        """;

    /// <summary>The median time of a frame in milliseconds, and the bytes that it allocates.</summary>
    public static (double Time, double Bytes) Frame(int blocks)
    {
        using var host = new HeadlessHost();
        AllTemplates.Register();
        for (var i = 0; i < blocks; i++)
        {
            var place = new SceneObject("Place").Transform;
            place.Position = new Vector3(i % 32 * 3, 0, i / 32 * 3);
            TemplateRegistry.Create("Static/Block", place).AddComponent<RuntimeGraphBlock>().Graph = ScriptNotation.Parse(Script);
        }

        host.Step(20);

        var times = new double[Frames];
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < Frames; i++)
        {
            var start = Stopwatch.GetTimestamp();
            host.Step();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }

        var bytes = GC.GetAllocatedBytesForCurrentThread() - before;
        Array.Sort(times);
        return (times[Frames / 2], bytes / (double)Frames);
    }
}
