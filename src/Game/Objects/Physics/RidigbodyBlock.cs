using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets a block fall, slide and be pushed.</summary>
public sealed class RidigbodyBlock : Component
{
    /// <summary>The force for a gravity setting of 1. It doesn't depend on the mass, so heavy blocks fall more slowly.</summary>
    private const float Pull = 50;

    /// <summary>The frame, counted from the start, in which friction and bounce are applied to the colliders.</summary>
    private const int SurfaceFrame = 2;

    private Rigidbody rigidbody = null!;
    private ConstantForce gravity = null!;
    [Stored] private Surface physicsMat = new();
    [Stored] private bool? isKinematic;
    private int frame;

    [BuilderField(Min = 0, Max = 1, Format = "{0:F2}", Modifier = AttributeModifier.Slider)]
    public float Mass { get => rigidbody.Mass; set => rigidbody.Mass = value; }

    [BuilderField(Min = 0, Max = 1, Format = "{0:F2}", Modifier = AttributeModifier.Slider)]
    public float Drag { get => rigidbody.Drag; set => rigidbody.Drag = value; }

    [BuilderField(Min = 0, Max = 1, Format = "{0:F2}", Modifier = AttributeModifier.Slider)]
    public float AngularDrag { get => rigidbody.AngularDrag; set => rigidbody.AngularDrag = value; }

    [BuilderField(Min = 0, Max = 1, Format = "{0:F2}", Modifier = AttributeModifier.Slider)]
    public float Gravity { get => -gravity.Force.y / Pull; set => gravity.Force = new Vector3(0, -Pull * value, 0); }

    /// <summary>Takes effect when the block starts, because nothing may fall while the level is still loading.</summary>
    [BuilderField] public bool IsKinematic { get => isKinematic ?? false; set => isKinematic = value; }

    [BuilderField] public BodyInterpolation Interpolate { get => rigidbody.Interpolation; set => rigidbody.Interpolation = value; }

    [BuilderField]
    public CollisionDetectionMode CollisionDetectionMode
    {
        get => rigidbody.CollisionDetection;
        set => rigidbody.CollisionDetection = value;
    }

    [BuilderField] public float DynamicFriction { get => physicsMat.DynamicFriction; set => physicsMat.DynamicFriction = value; }

    [BuilderField] public float StaticFriction { get => physicsMat.StaticFriction; set => physicsMat.StaticFriction = value; }

    [BuilderField(Min = 0, Max = 1, Format = "{0:F2}", Modifier = AttributeModifier.Slider)]
    public float Bounciness { get => physicsMat.Bounce; set => physicsMat.Bounce = value; }

    [BuilderField] public CombineMode FrictionCombine { get => physicsMat.FrictionMode; set => physicsMat.FrictionMode = value; }

    [BuilderField] public CombineMode BounceCombine { get => physicsMat.BounceMode; set => physicsMat.BounceMode = value; }

    protected override void Awake()
    {
        rigidbody = this.GetOrAddComponent<Rigidbody>();
        gravity = GetComponent<ConstantForce>() ?? AddGravity();

        // A copied block already has this setting. Its rigidbody may differ, because all are kinematic until they start.
        isKinematic ??= rigidbody.IsKinematic;

        // Nothing may fall while the level is still loading. Start() applies the setting.
        rigidbody.IsKinematic = true;
    }

    private ConstantForce AddGravity()
    {
        var added = SceneObject.AddComponent<ConstantForce>();
        added.Force = new Vector3(0, -Pull, 0);
        return added;
    }

    protected override void Start() =>
        rigidbody.IsKinematic = IsKinematic || !LevelBudget.Current.TryReserve(this, BudgetKind.LooseBodies, 1);

    /// <summary>Applies friction and bounce late, because some blocks replace their colliders when they start.</summary>
    protected override void Update()
    {
        frame++;
        if (frame != SurfaceFrame) return;
        foreach (var collider in GetComponentsInChildren<Collider>(includeInactive: true)) collider.Surface = physicsMat;
    }
}
