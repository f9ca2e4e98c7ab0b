namespace Rollendra.Game.Core;

/// <summary>A point of an <see cref="EditorBezierCurve"/>. The handles rotate and scale with its object.</summary>
public sealed class EditorBezierPoint : Component
{
    public enum HandleStyle { Connected, Broken, None }

    public HandleStyle handleStyle;

    [Stored] private EditorBezierCurve? _curve;
    [Stored] private Vector3 _handle1;
    [Stored] private Vector3 _handle2;
    private Vector3 lastPosition;

    /// <summary>Setting this removes the point from its old curve and adds it as the last point of the new one.</summary>
    public EditorBezierCurve curve
    {
        get => _curve!;
        set
        {
            ArgumentNullException.ThrowIfNull(value);
            _curve.CheckReference()?.RemovePoint(this);
            _curve = value;
            value.AddPoint(this);
        }
    }

    public Vector3 position { get => Transform.Position; set => Transform.Position = value; }
    public Vector3 localPosition { get => Transform.LocalPosition; set => Transform.LocalPosition = value; }

    /// <summary>In local space.</summary>
    public Vector3 handle1 { get => _handle1; set => SetHandle(ref _handle1, ref _handle2, value); }
    public Vector3 handle2 { get => _handle2; set => SetHandle(ref _handle2, ref _handle1, value); }

    /// <summary>Position of the handle's end in world space.</summary>
    public Vector3 globalHandle1 { get => Transform.TransformPoint(handle1); set => handle1 = Transform.InverseTransformPoint(value); }
    public Vector3 globalHandle2 { get => Transform.TransformPoint(handle2); set => handle2 = Transform.InverseTransformPoint(value); }

    /// <summary>The point with its position and handles in world space.</summary>
    internal BezierPoint InWorld => new(position, Transform.TransformVector(handle1), Transform.TransformVector(handle2));

    protected override void Update()
    {
        if (curve.dirty || position == lastPosition) return;
        curve.SetDirty();
        lastPosition = position;
    }

    private void SetHandle(ref Vector3 handle, ref Vector3 opposite, Vector3 value)
    {
        if (handle == value) return;
        handle = value;
        if (handleStyle == HandleStyle.Connected) opposite = -value;
        else if (handleStyle == HandleStyle.None) handleStyle = HandleStyle.Broken;
        curve.SetDirty();
    }
}
