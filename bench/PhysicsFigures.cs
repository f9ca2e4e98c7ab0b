using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;

namespace Rollendra.Bench;

/// <summary>How long physics steps take, in milliseconds. Random forces keep the marbles rolling, except in the heap.</summary>
internal static class PhysicsFigures
{
    private const float Radius = 0.41f;
    private const int Steps = 3000;

    public static double StepWithMarbles(int count, int triangles = 0)
    {
        using var host = new HeadlessHost();
        BuildLevel();
        if (triangles > 0) AddMesh(triangles);
        host.Step(1);
        var marbles = Enumerable.Range(0, count).Select(i => AddMarble(new Vector3(i % 16 * 2.2f - 17, Radius, i / 16 * 2.2f - 9)))
            .ToArray();
        var random = new Random(3);
        return Measure(() =>
        {
            foreach (var marble in marbles) marble.AddForce(new Vector3(random.NextSingle() - 0.5f, 0, random.NextSingle() - 0.5f) * 100);
        });
    }

    /// <summary>A hundred marbles that lie in one bowl.</summary>
    public static double StepWithHeap()
    {
        using var host = new HeadlessHost();
        Add<MeshCollider>("Bowl", default).Mesh = Grid(32, 0.5f, (x, z) => (x * x + z * z) * 0.2f);
        for (var i = 0; i < 100; i++) AddMarble(new Vector3(i % 5 - 2, 3 + i / 25, i / 5 % 5 - 2));
        host.Step(4);
        return Measure(() => { });
    }

    /// <summary>
    /// How long a level's colliders take from their creation to the end of the first step, if each block is resized and moved three times.
    /// </summary>
    public static double TakeInBlocks()
    {
        using var host = new HeadlessHost();
        host.Step();
        var watch = Stopwatch.StartNew();
        BuildLevel();
        PhysicsScene.Step();
        return watch.Elapsed.TotalMilliseconds;
    }

    private static double Measure(Action steer)
    {
        void Step()
        {
            steer();
            PhysicsScene.BeginSteps();
            PhysicsScene.Step();
            PhysicsScene.Show();
        }

        // Warm-up: the runtime recompiles hot code twice, each time after a pause, and that must not be measured.
        for (var i = 1; i <= 1500; i++)
        {
            Step();
            if (i % 300 == 0) Thread.Sleep(200);
        }

        var watch = Stopwatch.StartNew();
        for (var i = 0; i < Steps; i++) Step();
        return watch.Elapsed.TotalMilliseconds / Steps;
    }

    /// <summary>A field of 1,000 flush blocks with a rim of further ones.</summary>
    private static void BuildLevel()
    {
        for (var x = -20; x < 20; x++)
        {
            for (var z = -12; z < 13; z++)
            {
                AddBlock(new Vector3(x + 0.5f, -0.5f, z + 0.5f));
                if (x is -20 or 19 || z is -12 or 12) AddBlock(new Vector3(x + 0.5f, 0.5f, z + 0.5f));
            }
        }
    }

    private static void AddBlock(Vector3 position)
    {
        var box = Add<BoxCollider>("Block", default);
        for (var i = 1; i <= 3; i++)
        {
            box.Size = Vector3.One * i / 3;
            box.Transform.Position = position * i / 3;
        }
    }

    private static void AddMesh(int triangles)
    {
        // At the height of the blocks, so that the marbles roll over both.
        var cells = (int)MathF.Sqrt(triangles / 2f);
        Add<MeshCollider>("Ground", default).Mesh = Grid(cells, 0.25f, (_, _) => 0);
    }

    private static Mesh Grid(int cells, float cell, Func<float, float, float> height)
    {
        var vertices = new Vector3[(cells + 1) * (cells + 1)];
        var triangles = new List<int>(cells * cells * 6);
        for (var i = 0; i < vertices.Length; i++)
        {
            var x = (i / (cells + 1) - cells / 2f) * cell;
            var z = (i % (cells + 1) - cells / 2f) * cell;
            vertices[i] = new Vector3(x, height(x, z), z);
            if (i / (cells + 1) == cells || i % (cells + 1) == cells) continue;
            triangles.AddRange([i, i + 1, i + cells + 2, i, i + cells + 2, i + cells + 1]);
        }

        return new Mesh("Grid") { Vertices = vertices, Triangles = [.. triangles] };
    }

    private static Rigidbody AddMarble(Vector3 position)
    {
        var sphere = Add<SphereCollider>("Marble", position);
        sphere.Transform.LocalScale = Vector3.One * Radius;
        sphere.Radius = 1;
        sphere.Surface = Surface.Marble();
        sphere.Surface.Bounce = 0.5f;
        sphere.SceneObject.AddComponent<ConstantForce>().Force = new Vector3(0, -50, 0);
        return sphere.SceneObject.AddComponent<Rigidbody>();
    }

    private static T Add<T>(string name, Vector3 position) where T : Component, new()
    {
        var item = new SceneObject(name);
        item.Transform.Position = position;
        return item.AddComponent<T>();
    }
}
