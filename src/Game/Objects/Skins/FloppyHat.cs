using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>
/// A pointed cap whose tip lags behind and swings, with a bobble at its end. It hangs on a chain of joints from the rim to the tip, each in
/// the middle of a ring of corners.
/// </summary>
public sealed class FloppyHat : Component
{
    private const int CornersPerRing = 14;
    private const int JointCount = 5;

    /// <summary>How strongly the cap springs back upright at its rim. Towards the tip this gets weaker.</summary>
    private const float Stiffness = 90;
    private const float Weight = 9, Damping = 5;

    /// <summary>Longer frames count as this long, or the spring could overshoot more and more.</summary>
    private const float MaxFrameTime = 0.033f;

    /// <summary>A ball that moves farther in one frame was put somewhere else, so its hat doesn't lag behind.</summary>
    private const float MaxMovement = 2;

    /// <summary>The joints' least height above the rim. It keeps the cap from hanging into the ball.</summary>
    private const float MinJointHeight = 0.05f;

    /// <summary>How much narrower the cap is at its tip, as a fraction of its radius.</summary>
    private const float Taper = 0.88f;

    public MeshFilter cloth = null!;
    public Transform bobble = null!;
    public float radius = 0.27f;
    public float length = 0.6f;

    private readonly Vector3[] joints = new Vector3[JointCount], velocities = new Vector3[JointCount];
    private readonly Vector3[] corners = new Vector3[JointCount * CornersPerRing], normals = new Vector3[JointCount * CornersPerRing];
    private Mesh mesh = null!;
    private Vector3 lastPosition;

    /// <summary>The distance between two joints.</summary>
    private float Spacing => length / (JointCount - 1);

    protected override void Awake()
    {
        mesh = new Mesh("Hat")
        {
            Triangles = [.. Triangles()],
            Bounds = new Bounds(Vector3.Zero, Vector3.One * (2 * length + 2 * radius)),
        };
        cloth.SharedMesh = mesh;

        // Leans a little at first. If it stood exactly upright, its weight wouldn't bend it to any side.
        for (var i = 0; i < JointCount; i++) joints[i] = new Vector3(0.02f * i, Spacing * i, 0);
        lastPosition = Transform.Position;
        UpdateMesh();
    }

    /// <summary>The indices of two triangles for each piece of cloth between two neighbouring corners of a ring and those above.</summary>
    private static IEnumerable<int> Triangles()
    {
        for (var ring = 0; ring + 1 < JointCount; ring++)
            for (var i = 0; i < CornersPerRing; i++)
            {
                var left = ring * CornersPerRing + i;
                var right = ring * CornersPerRing + (i + 1) % CornersPerRing;
                var (leftAbove, rightAbove) = (left + CornersPerRing, right + CornersPerRing);
                foreach (var corner in new[] { left, leftAbove, right, right, leftAbove, rightAbove }) yield return corner;
            }
    }

    protected override void AfterUpdate()
    {
        var position = Transform.Position;
        var moved = position - lastPosition;
        lastPosition = position;
        if (moved.Length > MaxMovement) moved = Vector3.Zero;
        Swing(moved, MathF.Min(Clock.Delta, MaxFrameTime));
        UpdateMesh();
    }

    /// <summary>
    /// Moves the joints of the cap, which hang one from another. All positions are relative to the rim, so when the rim moves, the other
    /// joints stay behind.
    /// </summary>
    private void Swing(Vector3 moved, float time)
    {
        for (var i = 1; i < JointCount; i++)
        {
            var upright = joints[i - 1] + Vector3.Up * Spacing;
            var stiffness = Stiffness * (1 - i / (float)JointCount);
            velocities[i] += ((upright - joints[i]) * stiffness + Vector3.Down * Weight * (i / (float)JointCount)) * time;
            velocities[i] *= MathF.Max(0, 1 - Damping * time);

            // The joint moves freely first, and is then pulled back to its distance from the joint below.
            var unconstrained = joints[i] - moved + velocities[i] * time;
            var constrained = joints[i - 1] + (unconstrained - joints[i - 1]).Normalized * Spacing;
            if (constrained.y < MinJointHeight) constrained.y = MinJointHeight;
            if (time > 0) velocities[i] += (constrained - unconstrained) / time * 0.5f;
            joints[i] = constrained;
        }
    }

    /// <summary>Puts a ring of corners round each joint, at a right angle to the cap's direction there.</summary>
    private void UpdateMesh()
    {
        for (var ring = 0; ring < JointCount; ring++)
        {
            var along = ring == 0 ? Vector3.Up : (joints[Math.Min(ring + 1, JointCount - 1)] - joints[ring - 1]).Normalized;
            var right = Vector3.Cross(along, Vector3.Forward).Normalized;
            var forward = Vector3.Cross(right, along);
            var ringRadius = radius * (1 - Taper * ring / (JointCount - 1));
            for (var i = 0; i < CornersPerRing; i++)
            {
                // The cap gets narrower towards its tip, so its surface faces up a little.
                var (sine, cosine) = MathF.SinCos(MathF.Tau * i / CornersPerRing);
                var outwards = right * cosine + forward * sine;
                corners[ring * CornersPerRing + i] = joints[ring] + outwards * ringRadius;
                normals[ring * CornersPerRing + i] = (outwards + along * 0.4f).Normalized;
            }
        }

        mesh.Vertices = corners;
        mesh.Normals = normals;
        bobble.LocalPosition = joints[^1];
    }
}
