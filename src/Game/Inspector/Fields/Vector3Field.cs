/*
 * Converts between a vector and three number boxes, where a box that holds no readable number
 * counts as 0.
 */
using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>Three numbers side by side.</summary>
public sealed class Vector3Field : VectorField<Vector3>, IView
{
    public override Vector3 Value
    {
        get => new(Number(0), Number(1), Number(2));
        set
        {
            if (value != Value) Show(value.x, value.y, value.z);
        }
    }

    /// <summary>
    /// The order matters: Number(2) reads the third Entry.
    /// </summary>
    void IView.Build() => this.AsRow(gap: Space.Tiny, Entry("X"), Entry("Y"), Entry("Z"));
}
