using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>
/// A pointed cap with a bobble, whose tip lags behind and swings. It is simulated as a chain of joints from the rim to the tip, and its
/// mesh has a ring of vertices around each joint.
/// </summary>
public sealed class FloppyHat : Component
{
    private const int VerticesPerRing = 14;
    private const int JointCount = 5;

    /// <summary>Strength of the spring that keeps the cap upright, at the rim. It decreases towards the tip.</summary>
    private const float Stiffness = 60;
    private const float Weight = 14, Damping = 5;

    /// <summary>Joints are pulled back to their distance from each other. This fraction of the pull also changes their velocity.</summary>
    private const float VelocityCorrection = 0.5f;

    /// <summary>Longest time step of the simulation. With longer ones, the spring could overshoot more and more.</summary>
    private const float MaxFrameTime = 0.033f;

    /// <summary>If the ball moves farther than this in one frame, it was teleported, and the hat doesn't lag behind.</summary>
    private const float MaxMovement = 2;

    /// <summary>How much narrower the cap is at its tip, as a fraction of its radius at the rim.</summary>
    private const float Taper = 0.88f;

    /// <summary>
    /// How far the cap can bend at each joint, in degrees. With sharper bends, it would fold flat. All bends together are too small for the
    /// tip to hang into the ball.
    /// </summary>
    private static readonly float[] maxBends = [20, 35, 45, 50];

    public MeshFilter cloth = null!;
    public Transform bobble = null!;
    public float radius = 0.27f;
    public float length = 0.6f;

    private readonly Vector3[] joints = new Vector3[JointCount], velocities = new Vector3[JointCount];
    private readonly Vector3[] vertices = new Vector3[JointCount * VerticesPerRing], normals = new Vector3[JointCount * VerticesPerRing];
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

        // Start slightly tilted. If the cap stood exactly upright, its weight wouldn't bend it to either side.
        for (var i = 0; i < JointCount; i++) joints[i] = new Vector3(0.02f * i, Spacing * i, 0);
        lastPosition = Transform.Position;
        UpdateMesh();
    }

    /// <summary>Returns the vertex indices of the mesh: quads between neighbouring rings, with two triangles each.</summary>
    private static IEnumerable<int> Triangles()
    {
        for (var ring = 0; ring + 1 < JointCount; ring++)
            for (var i = 0; i < VerticesPerRing; i++)
            {
                var left = ring * VerticesPerRing + i;
                var right = ring * VerticesPerRing + (i + 1) % VerticesPerRing;
                var (leftAbove, rightAbove) = (left + VerticesPerRing, right + VerticesPerRing);
                foreach (var vertex in new[] { left, leftAbove, right, right, leftAbove, rightAbove }) yield return vertex;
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

    /// <summary>Simulates one time step of the chain of joints. Their positions are relative to the rim.</summary>
    /// <param name="moved">Movement of the rim since the last step. Subtracted from the other joints, so that they lag behind.</param>
    private void Swing(Vector3 moved, float time)
    {
        var directionBelow = Vector3.Up;
        for (var i = 1; i < JointCount; i++)
        {
            // Near the rim, the spring dominates and keeps the cap upright. Near the tip, the weight bends it down.
            var heightFraction = i / (float)JointCount;
            var upright = joints[i - 1] + Vector3.Up * Spacing;
            var stiffness = Stiffness * (1 - heightFraction);
            velocities[i] += ((upright - joints[i]) * stiffness + Vector3.Down * Weight * heightFraction) * time;
            velocities[i] *= MathF.Max(0, 1 - Damping * time);

            // Move the joint freely first. Then limit the bend, and pull the joint back to its distance from the joint below.
            var unconstrained = joints[i] - moved + velocities[i] * time;
            var direction = LimitBend(directionBelow, (unconstrained - joints[i - 1]).Normalized, maxBends[i - 1]);
            var constrained = joints[i - 1] + direction * Spacing;

            // Adapt the velocity to the corrected position, as in position-based dynamics.
            if (time > 0) velocities[i] += (constrained - unconstrained) / time * VelocityCorrection;
            joints[i] = constrained;
            directionBelow = direction;
        }
    }

    /// <summary>Returns the second direction, turned towards the first one if the angle between them is larger than the limit.</summary>
    private static Vector3 LimitBend(Vector3 from, Vector3 to, float maxDegrees)
    {
        var degrees = Quaternion.Angle(Quaternion.Identity, Quaternion.FromToRotation(from, to));
        return degrees > maxDegrees ? Vector3.Slerp(from, to, maxDegrees / degrees) : to;
    }

    /// <summary>Places a ring of vertices around each joint, perpendicular to the cap's direction there.</summary>
    private void UpdateMesh()
    {
        for (var ring = 0; ring < JointCount; ring++)
        {
            var along = ring == 0 ? Vector3.Up : (joints[Math.Min(ring + 1, JointCount - 1)] - joints[ring - 1]).Normalized;
            var tilt = Quaternion.FromToRotation(Vector3.Up, along);
            var ringRadius = radius * (1 - Taper * ring / (JointCount - 1));
            for (var i = 0; i < VerticesPerRing; i++)
            {
                var (sine, cosine) = MathF.SinCos(MathF.Tau * i / VerticesPerRing);
                var outwards = tilt * new Vector3(cosine, 0, sine);
                vertices[ring * VerticesPerRing + i] = joints[ring] + outwards * ringRadius;

                // The cap gets narrower towards its tip, so its surface faces slightly upwards.
                normals[ring * VerticesPerRing + i] = (outwards + along * 0.4f).Normalized;
            }
        }

        mesh.Vertices = vertices;
        mesh.Normals = normals;
        bobble.LocalPosition = joints[^1];
    }
}
