/*
 * Forwards a lamp's settings straight to its engine light, which holds the only copy, so the light
 * must be set before a property is used.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>A lamp that an author places like a block.</summary>
public sealed class LightBlock : Component, IReservesForItself
{
    /// <summary>Set by the template.</summary>
    public Light light = null!;

    /// <summary>
    /// Levels use their own light type, so the value is converted in both directions.
    /// </summary>
    [BuilderField] public LightType Type { get => light.Type.ToLevel(); set => light.Type = value.ToEngine(); }
    [BuilderField] public float Range { get => light.Range; set => light.Range = value; }
    [BuilderField] public float SpotAngle { get => light.SpotAngle; set => light.SpotAngle = value; }
    [BuilderField] public Color Color { get => light.Color; set => light.Color = value; }
    [BuilderField] public float Intensity { get => light.Intensity; set => light.Intensity = value; }
    [BuilderField] public ShadowType Shadows { get => light.Shadows.ToLevel(); set => light.Shadows = value.ToEngine(); }

    BudgetKind IReservesForItself.ReservedKind => BudgetKind.Lights;

    /// <summary>
    /// Each lamp costs 1, whatever its range or shadows. If the budget refuses, the block stays but
    /// its light is off.
    /// </summary>
    protected override void Start() => light.Enabled = LevelBudget.Current.TryReserve(this, BudgetKind.Lights, 1);
}
