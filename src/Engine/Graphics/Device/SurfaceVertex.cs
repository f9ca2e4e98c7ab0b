using System.Runtime.InteropServices;
using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>The vertex format of all surfaces.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
internal struct SurfaceVertex
{
    public const int Size = 28;

    /// <summary>The value of <see cref="Shadowed"/> for surfaces that receive shadows.</summary>
    public const sbyte GetsShadows = 127;

    /// <summary>The value of <see cref="Tint"/> for normal brightness.</summary>
    public const byte Untinted = 128;

    public Vector3 Position;
    public sbyte NormalX, NormalY, NormalZ;

    /// <summary><see cref="GetsShadows"/> if the surface receives shadows, otherwise 0.</summary>
    public sbyte Shadowed;

    /// <summary>Index in the <see cref="MaterialTable"/>. 0 outside the stage, where <see cref="InstanceData"/> has the index.</summary>
    public ushort Material;

    /// <summary>Factor for the brightness. <see cref="Untinted"/> stands for 1.</summary>
    public byte Tint;

    /// <summary>
    /// The direction in which the vertex shader moves the vertex to make room for a bevel; see <see cref="PackInset"/>. Doing this in the
    /// shader keeps the width of the bevel independent of the object's scale. The stage has its own bevels, and stores a setback here; see
    /// <see cref="PackSetback"/>.
    /// </summary>
    public byte Inset;

    /// <summary>Texture coordinates. On surfaces with tiles, one unit is one tile.</summary>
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
    /// Packs a direction for <see cref="Inset"/>. Each coordinate is -1, 0 or 1, and takes two bits, in which -1 is stored as 2.
    /// </summary>
    public static byte PackInset(int x, int y, int z)
    {
        return (byte)(Pack(x) | Pack(y) << 2 | Pack(z) << 4);

        static int Pack(int direction) => direction == -1 ? 2 : direction;
    }

    /// <summary>
    /// Packs for <see cref="Inset"/> how many steps a surface is drawn behind others in the same place. The values begin above those of
    /// <see cref="PackInset"/>.
    /// </summary>
    public static byte PackSetback(int steps) => (byte)(steps == 0 ? 0 : 63 + steps);

    public readonly (int X, int Y, int Z) UnpackInset()
    {
        return (Unpack(Inset), Unpack(Inset >> 2), Unpack(Inset >> 4));

        static int Unpack(int bits) => (bits & 3) == 2 ? -1 : bits & 3;
    }

    private static sbyte ToByte(float value) => (sbyte)MathF.Round(Math.Clamp(value, -1, 1) * 127);

    /// <summary>Sets up the bound vertex array to read this format from the bound buffer.</summary>
    public static unsafe void Describe(GL gl)
    {
        // The fields in their order: position, normal with Shadowed, material, tint, inset and texture coordinates. The locations are those
        // in "surface.vert".
        var offset = 0;
        AddField(location: 0, 3, VertexAttribPointerType.Float, sizeof(float));
        AddField(location: 1, 4, VertexAttribPointerType.Byte, sizeof(sbyte), isFraction: true);
        AddField(location: 2, 1, VertexAttribPointerType.UnsignedShort, sizeof(ushort));
        AddField(location: 3, 1, VertexAttribPointerType.UnsignedByte, sizeof(byte), isFraction: true);
        AddField(location: 10, 1, VertexAttribPointerType.UnsignedByte, sizeof(byte));
        AddField(location: 4, 2, VertexAttribPointerType.Float, sizeof(float));

        void AddField(uint location, int numbers, VertexAttribPointerType type, int bytesPerNumber, bool isFraction = false)
        {
            gl.EnableVertexAttribArray(location);
            gl.VertexAttribPointer(location, numbers, type, isFraction, Size, (void*)offset);
            offset += numbers * bytesPerNumber;
        }
    }
}
