using System.Runtime.InteropServices;
using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>A corner of a surface as the graphics card gets it.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
internal struct SurfaceVertex
{
    public const int Size = 28;

    /// <summary>The value of <see cref="Shadowed"/> for surfaces on which shadows fall.</summary>
    public const sbyte GetsShadows = 127;

    /// <summary>The value of <see cref="Tint"/> that leaves the brightness as it is.</summary>
    public const byte Untinted = 128;

    public Vector3 Position;
    public sbyte NormalX, NormalY, NormalZ;

    /// <summary><see cref="GetsShadows"/> where shadows fall on the surface, 0 where not.</summary>
    public sbyte Shadowed;

    /// <summary>The row in the material table. 0 for things outside the stage, which get theirs from <see cref="InstanceData"/>.</summary>
    public ushort Material;

    /// <summary>Brightness, with <see cref="Untinted"/> as 1.</summary>
    public byte Tint;

    /// <summary>
    /// How the shader pulls the corner in, so that edges look rounded however the box is stretched; see <see cref="PackPull"/>.
    /// </summary>
    public byte PulledIn;

    /// <summary>Texture coordinates; where tiles are drawn, one unit is a tile.</summary>
    public Vector2 Uv;

    public Vector3 Normal
    {
        readonly get => new Vector3(NormalX, NormalY, NormalZ) / 127;
        set
        {
            NormalX = ToByte(value.X);
            NormalY = ToByte(value.Y);
            NormalZ = ToByte(value.Z);
        }
    }

    /// <summary>
    /// Packs the direction in which a corner is pulled. For each axis, 0 leaves the corner in place, 1 moves it along the axis, and -1
    /// against it. Each takes two bits, in which -1 is stored as 2.
    /// </summary>
    public static byte PackPull(int x, int y, int z)
    {
        return (byte)(Pack(x) | Pack(y) << 2 | Pack(z) << 4);

        static int Pack(int direction) => direction == -1 ? 2 : direction;
    }

    /// <summary>The direction that <see cref="PackPull"/> has packed.</summary>
    public readonly (int X, int Y, int Z) UnpackPull()
    {
        return (Unpack(PulledIn), Unpack(PulledIn >> 2), Unpack(PulledIn >> 4));

        static int Unpack(int bits) => (bits & 3) == 2 ? -1 : bits & 3;
    }

    private static sbyte ToByte(float value) => (sbyte)MathF.Round(Math.Clamp(value, -1, 1) * 127);

    /// <summary>Tells the bound vertex array how the bound buffer is read.</summary>
    public static unsafe void Describe(GL gl)
    {
        // The fields in their order: position, normal with Shadowed, material, tint, PulledIn and texture coordinates. The locations are
        // those in "surface.vert".
        var offset = 0;
        AddField(location: 0, 3, VertexAttribPointerType.Float, sizeof(float));
        AddField(location: 1, 4, VertexAttribPointerType.Byte, sizeof(sbyte), isFraction: true);
        AddField(location: 2, 1, VertexAttribPointerType.UnsignedShort, sizeof(ushort));
        AddField(location: 3, 1, VertexAttribPointerType.UnsignedByte, sizeof(byte), isFraction: true);
        AddField(location: 9, 1, VertexAttribPointerType.UnsignedByte, sizeof(byte));
        AddField(location: 4, 2, VertexAttribPointerType.Float, sizeof(float));

        void AddField(uint location, int numbers, VertexAttribPointerType type, int bytesPerNumber, bool isFraction = false)
        {
            gl.EnableVertexAttribArray(location);
            gl.VertexAttribPointer(location, numbers, type, isFraction, Size, (void*)offset);
            offset += numbers * bytesPerNumber;
        }
    }
}
