using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor.MeshWorld;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;

namespace Rollendra.Game.Editor;

/// <summary>Exports the open section as a 3D scene. Other programs find its start, goal and markers by their names and order.</summary>
public static class ExportZozeziviv
{
    /// <summary>Height of the goal's surface above the floor. Prevents z-fighting.</summary>
    private const float Lift = 0.001f;
    private const float BallSize = 0.5f;

    /// <summary>Exports the open section to glTF, and converts that to a mesh-world file (".ZOZEZIVIV").</summary>
    public static ZozezivivData Export()
    {
        var root = BuilderManager.Instance.SceneObject;
        var exporter = new GltfExporter();
        WriteStart(exporter, root);
        WriteGameobjects(exporter, root);
        WriteGoal(exporter, root);
        WriteGlobalKillZone(exporter, root);
        WriteSafespots(exporter, root);

        var glb = exporter.BuildGlb();
        var background = LevelSession.Settings.Level!.BackgroundColor;
        return ZozezivivExporter.Convert(glb, background, Atmosphere.AmbientLight) with { SourceGlb = glb };
    }

    private static void WriteStart(GltfExporter exporter, SceneObject root) =>
        exporter.WriteEmpty(FirstCheckpoint(root, Tags.StartCheckpoint, "Start is missing").Transform, "START1-1");

    /// <summary>Writes the meshes of all objects that are visible in a race.</summary>
    private static void WriteGameobjects(GltfExporter exporter, SceneObject root)
    {
        foreach (var item in root.GetComponentsInChildren<Transform>().Select(transform => transform.SceneObject))
        {
            // Checkpoints are exported as markers instead.
            var isPartOfCheckpoint = item.GetComponentInParent<Checkpoint>() is not null;
            if (isPartOfCheckpoint || EditorBehaviour.IsOnlyForEditor(item)) continue;

            WriteGameobject(exporter, item, collision: item.GetComponent<Collider>() is not null);
        }
    }

    private static void WriteGameobject(GltfExporter exporter, SceneObject item, bool collision)
    {
        if (item.GetComponent<MeshFilter>()?.SharedMesh is not { } mesh || item.GetComponent<MeshRenderer>() is not { } renderer) return;

        // Generated meshes have no name. Use the id of their block instead.
        var name = mesh.Name != "" ? mesh.Name : item.GetComponentInParent<Block>()?.ID ?? "Mesh";
        exporter.WriteMeshAsSubmeshes(mesh, renderer, collision ? name : name + "(NOCOLLIDE)");
    }

    private static void WriteGoal(GltfExporter gltf, SceneObject root)
    {
        var goal = FirstCheckpoint(root, Tags.EndCheckpoint, "Goal is missing");
        gltf.WriteQuad(FloorCornersOf(goal), goal.Transform, "N:GOAL", Color.Clear);
    }

    private static void WriteGlobalKillZone(GltfExporter gltf, SceneObject root)
    {
        var world = new Bounds(root.Transform.Position, Vector3.Zero);
        foreach (var renderer in root.GetComponentsInChildren<Renderer>()) world.Encapsulate(renderer.Bounds);

        // Extend the zone beyond the level by half the level's height, to catch balls that fly off an edge.
        var margin = new Vector3(world.extents.y, 0, world.extents.y);
        gltf.WriteQuad(FloorCorners(world.Min - margin, world.Max + margin), null, "E:LIMIT", Color.Clear);
    }

    /// <summary>Writes markers for positions in each checkpoint where a ball can be placed, one near each corner.</summary>
    private static void WriteSafespots(GltfExporter gltf, SceneObject root)
    {
        foreach (var checkpoint in root.GetComponentsInChildren<Checkpoint>())
        {
            foreach (var corner in FloorCornersOf(checkpoint))
            {
                var ball = new Bounds(checkpoint.Transform.TransformPoint(corner), Vector3.One * BallSize);
                gltf.WritePoint(checkpoint.PositionInCheckpoint(ball), "SAFESPOT");
            }
        }
    }

    private static Checkpoint FirstCheckpoint(SceneObject root, string tag, string errorText) =>
        root.GetComponentsInChildren<Checkpoint>().Find(checkpoint => checkpoint.Tag == tag) ?? throw new ArgumentException(errorText);

    /// <summary>Returns the corners of the checkpoint's floor, in its local space.</summary>
    private static Vector3[] FloorCornersOf(Checkpoint checkpoint)
    {
        var box = checkpoint.GetComponent<BoxCollider>() ?? throw new InvalidOperationException($"[{checkpoint.Name}] has no box.");
        return FloorCorners(box.Center - box.Size / 2 + Vector3.Up * Lift, box.Center + box.Size / 2);
    }

    private static Vector3[] FloorCorners(Vector3 min, Vector3 max) =>
        [new(min.x, min.y, min.z), new(max.x, min.y, min.z), new(max.x, min.y, max.z), new(min.x, min.y, max.z)];
}
