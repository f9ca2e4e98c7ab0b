using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>A flat strip that accelerates balls in the direction of its arrows.</summary>
public sealed class SpeedUpZone : Component, IBlockResized
{
    /// <summary>The strip lies a little above the floor, or the floor would show through.</summary>
    private const float Lift = 0.01f;

    private static readonly Vector3[] corners = [new(0, Lift, 0), new(1, Lift, 0), new(1, Lift, -1), new(0, Lift, -1)];

    /// <summary>Set by the template.</summary>
    public MeshFilter mf = null!;
    public Material material = null!;

    [Stored] private float speed = 2;
    [Stored] private Vector2 uv = Vector2.One;

    /// <summary>How much speed a ball gains per second, as a multiple of its top speed.</summary>
    public float Speed
    {
        get => speed;
        set
        {
            speed = value;
            material.SetFloat("_Speed", value);
        }
    }

    /// <summary>The colour of the arrows.</summary>
    public Color PrimaryColor
    {
        get => material.GetColor("_PrimaryColor");
        set => material.SetColor("_PrimaryColor", value);
    }

    /// <summary>The colour of the ground below the arrows.</summary>
    public Color SecondaryColor
    {
        get => material.GetColor("_SecondaryColor");
        set => material.SetColor("_SecondaryColor", value);
    }

    /// <summary>How often the arrows repeat per world unit, across and along the strip.</summary>
    public Vector2 Uv
    {
        get => uv;
        set
        {
            uv = value;
            Build();
        }
    }

    /// <summary>Copies the material, so that the stored colours of this strip don't change other strips.</summary>
    protected override void Awake()
    {
        var renderer = GetComponent<MeshRenderer>()!;
        var shared = material;
        material = shared.Copy();
        renderer.SharedMaterials = Array.ConvertAll(renderer.SharedMaterials, used => used == shared ? material : used);
        Speed = speed;
    }

    protected override void Start() => Build();

    public void OnResized() => Build();

    /// <summary>Makes the strip anew for the current scale, so that the arrows keep their size.</summary>
    public void Build()
    {
        var scale = Transform.LossyScale;
        var arrowsAcross = uv.x * scale.x;
        var arrowsAlong = uv.y * scale.z;
        var mesh = new Mesh("Speed Strip")
        {
            Vertices = corners,
            Uv = [new(0, arrowsAlong), new(arrowsAcross, arrowsAlong), new(arrowsAcross, 0), new(0, 0)],
            Normals = [Vector3.Up, Vector3.Up, Vector3.Up, Vector3.Up],
            Triangles = [0, 1, 2, 0, 2, 3],
        };
        mesh.RecalculateBounds();
        mf.SharedMesh = mesh;
    }

    protected override void OnTriggerStay(Collider other)
    {
        if (other.GetComponent<GameEntity>() is not { } entity || other.GetComponent<Rigidbody>() is not { } body) return;
        body.AddForce(Transform.Forward * (speed * entity.MaxSpeed * Clock.StepLength), ForceMode.VelocityChange);
    }
}
