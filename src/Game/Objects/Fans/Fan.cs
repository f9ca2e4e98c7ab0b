using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Objects;

/// <summary>Turning blades, and a stream of air along their axis that carries balls away.</summary>
public sealed class Fan : Component, IBlockLoaded
{
    /// <summary>More blades than this would look like a disc.</summary>
    private const int MaxBlades = 60;

    /// <summary>The template of one blade, which stands up from the axis.</summary>
    public string bladePrefab = "";
    public RotateAround bladeContainer = null!;
    public FanForceZone forceZone = null!;

    /// <summary>The blades get the same material as the hub.</summary>
    public MeshRenderer hub = null!;

    [Stored] private int bladeCount = 3;
    [Stored] private float rotateSpeed = 1;

    [BuilderField] public float Force { get => forceZone.Force; set => forceZone.Force = value; }

    [BuilderField]
    public int BladeCount
    {
        get => bladeCount;
        set
        {
            bladeCount = value;
            buildBlades();
        }
    }

    /// <summary>In revolutions per second.</summary>
    [BuilderField]
    public float RotateSpeed
    {
        get => rotateSpeed;
        set
        {
            rotateSpeed = value;
            setSpeed();
        }
    }

    [BuilderField] public float ForceFieldLength { get => forceZone.Length; set => forceZone.Length = value; }

    [BuilderField] public float ForceFieldRadius { get => forceZone.Radius; set => forceZone.Radius = value; }

    [BuilderField] public Ease ForceFalloff { get => forceZone.Falloff; set => forceZone.Falloff = value; }

    [BuilderField] public FanForceZone.Shape ZoneShape { get => forceZone.AreaShape; set => forceZone.AreaShape = value; }

    protected override void Awake()
    {
        buildBlades();
        setSpeed();
    }

    public void OnLoaded()
    {
        PaintBlades();
        if (GetComponent<RendererFragment>() is { } look) look.Materials.OnValueChanged += _ => PaintBlades();
    }

    /// <summary>Replaces the blades by new ones, evenly spread round the axis.</summary>
    public void buildBlades()
    {
        var container = bladeContainer.Transform;
        while (container.ChildCount > 0) DestroyNow(container.GetChild(0).SceneObject);
        var count = Math.Min(bladeCount, MaxBlades);
        for (var i = 0; i < count; i++)
        {
            var blade = TemplateRegistry.Create(bladePrefab);
            blade.Transform.RotateAround(Vector3.Zero, Vector3.Right, 360f * i / count);
            blade.Transform.SetParent(container, keepWorld: false);
        }

        PaintBlades();
    }

    private void PaintBlades()
    {
        foreach (var blade in bladeContainer.GetComponentsInChildren<MeshRenderer>()) blade.SharedMaterial = hub.SharedMaterial;
    }

    public void setSpeed() => bladeContainer.Speed = rotateSpeed * -360;

    /// <summary>Shows the stream of air in the level editor.</summary>
    [Draw]
    public GizmoData DrawForceField()
    {
        var (length, width) = (forceZone.Length, forceZone.Radius * 2);
        return new GizmoData(GizmoType.Mesh, new()
        {
            ["mesh"] = forceZone.AreaShape == FanForceZone.Shape.Circle ? "cylinder" : "cube",
            ["local position"] = new Vector3(length * 0.5f, 0, 0),

            // Lays the upright mesh along the x axis.
            ["local rotation"] = Quaternion.LookRotation(Vector3.Down, Vector3.Right).EulerAngles,
            ["local scale"] = new Vector3(width, length, width),
            ["color"] = Color.White.WithAlpha(0.2f),
            ["outline color"] = Color.Rgb(0xFFFF00),
        });
    }
}
