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
    private const uint PulledInPlace = 9;

    public Vector3 Position;
    public sbyte NormalX, NormalY, NormalZ;

    /// <summary>127 where shadows fall on the surface, 0 where not.</summary>
    public sbyte Shadowed;

    /// <summary>The row in the material table. 0 for things outside the stage, which get theirs from <see cref="InstanceData"/>.</summary>
    public ushort Material;

    /// <summary>Brightness, with 128 as 1.</summary>
    public byte Tint;

    /// <summary>
    /// How the shader pulls the corner in, so that edges look rounded however the box is stretched; see <see cref="Pull"/>.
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

    /// <summary>Two bits for each axis: 0 leaves the corner in place, 1 moves it along the axis, 2 against it.</summary>
    public static byte Pull(int x, int y, int z) => (byte)(x & 3 | (y & 3) << 2 | (z & 3) << 4);

    private static sbyte ToByte(float value) => (sbyte)MathF.Round(Math.Clamp(value, -1, 1) * 127);

    /// <summary>Tells the bound vertex array how the bound buffer is read.</summary>
    public static unsafe void Describe(GL gl)
    {
        for (uint i = 0; i < 5; i++) gl.EnableVertexAttribArray(i);
        gl.EnableVertexAttribArray(PulledInPlace);
        gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, Size, (void*)0);
        gl.VertexAttribPointer(1, 4, VertexAttribPointerType.Byte, true, Size, (void*)12);
        gl.VertexAttribPointer(2, 1, VertexAttribPointerType.UnsignedShort, false, Size, (void*)16);
        gl.VertexAttribPointer(3, 1, VertexAttribPointerType.UnsignedByte, true, Size, (void*)18);
        gl.VertexAttribPointer(PulledInPlace, 1, VertexAttribPointerType.UnsignedByte, false, Size, (void*)19);
        gl.VertexAttribPointer(4, 2, VertexAttribPointerType.Float, false, Size, (void*)20);
    }
}
