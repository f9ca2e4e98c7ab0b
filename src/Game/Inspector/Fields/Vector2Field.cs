/*
 * Maps x and y to boxes 0 and 1 of the base class, which numbers them in the order of the Entry
 * calls.
 */
using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>Two numbers side by side.</summary>
public sealed class Vector2Field : VectorField<Vector2>, IView
{
    public override Vector2 Value
    {
        get => new(Number(0), Number(1));
        set
        {
            if (value != Value) Show(value.x, value.y);
        }
    }

    void IView.Build() => this.AsRow(gap: Space.Tiny, Entry("X"), Entry("Y"));
}
