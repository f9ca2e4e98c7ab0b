using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets waves run through a block. By default, marbles can roll on them.</summary>
public sealed class WaveDeformerBlock : Component
{
    /// <summary>Cost of a vertex with a collider in the level's budget. A vertex that is only drawn costs 1.</summary>
    private const int SolidVertexCost = 4;

    private Deformable deformable = null!;
    [Stored] private WaveDeformer wave = null!;

    [BuilderField] public float Frequency { get => wave.frequency; set => wave.frequency = value; }

    [BuilderField] public float Amplitude { get => wave.amplitude; set => wave.amplitude = value; }

    [BuilderField] public float Speed { get => wave.speed; set => wave.speed = value; }

    [BuilderField] public Vector3 Direction { get => wave.direction; set => wave.direction = value; }

    /// <summary>If false, marbles fall through the block.</summary>
    [BuilderField][field: Stored] public bool Collider { get; set; } = true;

    protected override void Awake()
    {
        deformable = SceneObject.GetOrAddComponent<Deformable>();
        wave ??= SceneObject.AddComponent<WaveDeformer>();
        deformable.Deformers.Add(wave);
    }

    protected override void Start()
    {
        var vertexCount = GetComponent<MeshFilter>()?.SharedMesh?.Vertices.Length ?? 0;
        var cost = vertexCount * (Collider ? SolidVertexCost : 1);
        deformable.Enabled = LevelBudget.Current.TryReserve(this, BudgetKind.SimulatedPoints, cost);
        if (GetComponent<MeshCollider>() is not { } meshCollider) return;
        if (Collider) deformable.Collider = meshCollider;
        else DestroyNow(meshCollider);
    }
}
