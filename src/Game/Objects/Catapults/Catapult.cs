using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Objects;

/// <summary>Catches a ball in its cup, swings it up and throws it. Balls that arrive meanwhile wait for their turn.</summary>
public sealed partial class Catapult : Component, IReservesForItself
{
    private const int PreviewSteps = 1000;
    private const float PreviewLineWidth = 0.0625f;

    /// <summary>Cost of a catapult in the level's budget for physics, <see cref="BudgetKind.SimulatedPoints"/>.</summary>
    private const int Weight = 100;

    /// <summary>Set by the template.</summary>
    public MeshFilter floor = null!;
    public Transform cup = null!;
    public Transform handle = null!;
    public AudioClip swoosh = null!;
    public AudioClip springload = null!;
    public string trailPrefab = "";

    /// <summary>An inactive body with a marble's gravity and drag, from which the preview of the throw is calculated.</summary>
    public Rigidbody playerrb = null!;

    [Stored] private float uvAngle;
    [Stored] private Vector2 uvOffset;

    /// <summary>The original mesh of the floor, from which the rotated ones are made.</summary>
    [Stored] private Mesh? cached;
    private Vector3[]? cachedTrajectory;
    private Vector3 cachedPosition;
    private Vector3 cachedVelocity;

    /// <summary>The angle by which the arm swings. The ball flies off at the same angle from the vertical.</summary>
    [BuilderField(Min = 0, Max = 180, Format = "{0:F0} °", Modifier = AttributeModifier.Slider)]
    [field: Stored] public float Angle { get; set; } = 45;

    /// <summary>The speed of the throw.</summary>
    [BuilderField][field: Stored] public float Force { get; set; } = 100;

    /// <summary>Seconds after which a ball that waits in the cup is no longer thrown.</summary>
    [BuilderField][field: Stored] public float SettleTime { get; set; } = 0.5f;

    /// <summary>Seconds from catching a ball to the start of the swing.</summary>
    [BuilderField][field: Stored] public float FireWait { get; set; } = 0.2f;

    /// <summary>Duration of the swing, in seconds.</summary>
    [BuilderField][field: Stored] public float FireTime { get; set; } = 0.2f;

    /// <summary>Seconds that the arm stays up after the throw.</summary>
    [BuilderField][field: Stored] public float ReloadWait { get; set; } = 0.5f;

    /// <summary>Seconds that the arm takes to come down again.</summary>
    [BuilderField][field: Stored] public float ReloadTime { get; set; } = 1;

    [BuilderField] public float UvAngle { get => uvAngle; set => UpdateMesh(value, uvOffset); }
    [BuilderField] public Vector2 UvOffset { get => uvOffset; set => UpdateMesh(uvAngle, value); }

    BudgetKind IReservesForItself.ReservedKind => BudgetKind.SimulatedPoints;

    protected override void Start()
    {
        floor.GetComponent<MeshCollider>()?.Mesh = floor.SharedMesh;
        if (!LevelBudget.Current.TryReserve(this, BudgetKind.SimulatedPoints, Weight)) SceneObject.Active = false;
    }

    /// <summary>Rotates the floor about its middle, and shifts its texture.</summary>
    public void UpdateMesh(float angle, Vector2 offset)
    {
        uvAngle = angle;
        uvOffset = offset;
        cached ??= floor.SharedMesh!;

        // Reading Mesh after setting SharedMesh creates a copy, so the original stays unchanged.
        floor.SharedMesh = cached;
        var mesh = floor.Mesh;
        var rotation = Quaternion.AngleAxis(angle % 360, Vector3.Up);
        mesh.Vertices = Array.ConvertAll(cached.Vertices, vertex => rotation * vertex);
        mesh.Normals = Array.ConvertAll(cached.Normals, normal => rotation * normal);
        mesh.Uv = Array.ConvertAll(cached.Uv, uv => uv + offset);
    }

    /// <summary>Predicts the flight of a body. Returns its position in each physics step.</summary>
    public static Vector3[] Plot(Rigidbody rigidbody, Vector3 position, Vector3 velocity, Vector3 gravity, int steps)
    {
        const float step = Clock.StepLength;
        var points = new Vector3[steps];
        var move = velocity * step;
        for (var i = 0; i < steps; i++)
        {
            points[i] = position;
            move = (move + gravity * (step * step)) * (1 - step * rigidbody.Drag);
            position += move;
        }

        return points;
    }

    [Draw]
    public GizmoData DrawTrajectory()
    {
        var position = cup.Position;
        var velocity = Quaternion.AngleAxis(Angle, handle.Right) * handle.Up * Force;
        if (cachedTrajectory is null || position != cachedPosition || velocity != cachedVelocity)
        {
            cachedTrajectory = Plot(playerrb, position, velocity, playerrb.GetComponent<ConstantForce>()!.Force, PreviewSteps);
            cachedPosition = position;
            cachedVelocity = velocity;
        }

        return new GizmoData(GizmoType.Line, new()
        {
            ["path"] = cachedTrajectory,
            ["color"] = Color.Rgb(0xFF0000).WithAlpha(0.8f),
            ["world"] = true,
            ["width"] = Transform.LocalScale.Sum() / 3 * PreviewLineWidth,
        });
    }
}
