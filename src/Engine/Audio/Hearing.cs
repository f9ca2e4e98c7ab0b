using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Audio;

/// <summary>Calculates the volume of a sound for each ear.</summary>
internal static class Hearing
{
    /// <summary>Below 1, because a sound beside one ear also reaches the other.</summary>
    private const float MaxPan = 0.7f;

    /// <summary>
    /// Returns the volume of a source for each ear. If the source is only partly spatial, the rest of its sound has the same volume
    /// everywhere.
    /// </summary>
    public static (float Left, float Right) VolumesAtEars(AudioSource source)
    {
        var blend = Math.Clamp(source.SpatialBlend, 0, 1);
        if (blend == 0) return (1, 1);
        if (AudioListener.Current is not { } listener) return (1 - blend, 1 - blend);

        var toSource = source.Transform.Position - listener.Transform.Position;
        var distance = toSource.Length;
        var near = Math.Max(source.MinDistance, 0.01f);
        var volume = blend * VolumeAt(distance, near, source.MaxDistance);

        // From -0.7 on the listener's left to 0.7 on the right. The square roots keep the total power of both ears the same.
        var side = MaxPan * Vector3.Dot(toSource, listener.Transform.Right) / Math.Max(distance, near);
        return (1 - blend + volume * MathF.Sqrt(1 - side), 1 - blend + volume * MathF.Sqrt(1 + side));
    }

    /// <summary>Decreases with the distance like a real sound, but reaches 0 at the far end.</summary>
    private static float VolumeAt(float distance, float near, float far)
    {
        if (distance <= near) return 1;
        if (distance >= far) return 0;
        var realVolumeAtFarEnd = near / far;
        return (near / distance - realVolumeAtFarEnd) / (1 - realVolumeAtFarEnd);
    }
}
