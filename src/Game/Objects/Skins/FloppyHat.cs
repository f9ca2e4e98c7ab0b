using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>A pointed cap whose tip lags behind and swings, with a bobble at its end.</summary>
public sealed class FloppyHat : Component
{
    private const int Around = 14;
    private const int Joints = 5;

    /// <summary>How strongly the cap springs back upright at its rim. Towards the tip this gets weaker.</summary>
    private const float Stiffness = 90;
    private const float Weight = 9, Damping = 5;
    private const float LongestTime = 0.033f;

    public MeshFilter cloth = null!;
    public Transform bobble = null!;
    public float radius = 0.27f;
    public float length = 0.6f;

    private readonly Vector3[] places = new Vector3[Joints], speeds = new Vector3[Joints];
    private readonly Vector3[] corners = new Vector3[Joints * Around], normals = new Vector3[Joints * Around];
    private Mesh mesh = null!;
    private Vector3 last;

    private float Piece => length / (Joints - 1);

    protected override void Awake()
    {
        mesh = new Mesh("Hat") { Triangles = [.. Sides()], Bounds = new Bounds(Vector3.Zero, Vector3.One * (2 * length + 2 * radius)) };
        cloth.SharedMesh = mesh;
        for (var i = 0; i < Joints; i++) places[i] = new Vector3(0.02f * i, Piece * i, 0);
        last = Transform.Position;
        Sew();
    }

    private static IEnumerable<int> Sides()
    {
        for (var ring = 0; ring + 1 < Joints; ring++)
            for (var i = 0; i < Around; i++)
            {
                var (a, b) = (ring * Around + i, ring * Around + (i + 1) % Around);
                foreach (var corner in new[] { a, a + Around, b, b, a + Around, b + Around }) yield return corner;
            }
    }

    protected override void AfterUpdate()
    {
        var here = Transform.Position;
        var moved = here - last;
        last = here;
        if (moved.Length > 2) moved = Vector3.Zero;
        Swing(moved, MathF.Min(Clock.Delta, LongestTime));
        Sew();
    }

    /// <summary>All positions are relative to the rim, so when the rim moves, the other joints stay behind.</summary>
    private void Swing(Vector3 moved, float time)
    {
        for (var i = 1; i < Joints; i++)
        {
            var upright = places[i - 1] + Vector3.Up * Piece;
            var stiff = Stiffness * (1 - i / (float)Joints);
            speeds[i] += ((upright - places[i]) * stiff + Vector3.Down * Weight * (i / (float)Joints)) * time;
            speeds[i] *= MathF.Max(0, 1 - Damping * time);
            var free = places[i] - moved + speeds[i] * time;
            var held = places[i - 1] + (free - places[i - 1]).Normalized * Piece;

            // Keeps the cap from hanging into the ball.
            if (held.y < 0.05f) held.y = 0.05f;
            if (time > 0) speeds[i] += (held - free) / time * 0.5f;
            places[i] = held;
        }
    }

    private void Sew()
    {
        for (var ring = 0; ring < Joints; ring++)
        {
            var way = ring == 0 ? Vector3.Up : (places[Math.Min(ring + 1, Joints - 1)] - places[ring - 1]).Normalized;
            var side = Vector3.Cross(way, Vector3.Forward).Normalized;
            var other = Vector3.Cross(side, way);
            var wide = radius * (1 - 0.88f * ring / (Joints - 1));
            for (var i = 0; i < Around; i++)
            {
                var (sine, cosine) = MathF.SinCos(MathF.Tau * i / Around);
                var out_ = side * cosine + other * sine;
                corners[ring * Around + i] = places[ring] + out_ * wide;
                normals[ring * Around + i] = (out_ + way * 0.4f).Normalized;
            }
        }

        mesh.Vertices = corners;
        mesh.Normals = normals;
        bobble.LocalPosition = places[^1];
    }
}
